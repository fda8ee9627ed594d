import { expect, test } from "vitest";
import { permissionErrorText, permissionErrorTexts } from "./permissionErrorRules";

test.each([
  ["USER_STORES: no puedes", permissionErrorTexts.USER_STORES],
  ["refused (USER_STORE)", permissionErrorTexts.USER_STORE],
  ["GOAL_STORE USER_RANK", permissionErrorTexts.USER_RANK],
  ["MY_USER_SELF", null],
  ["duplicate key", null],
])("the backend's %j reads %j", (error, text) => {
  expect(permissionErrorText(error)).toBe(text);
});
