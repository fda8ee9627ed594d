import { expect, test } from "vitest";
import { popBackHandler, registerBackClose } from "./backClose";

test("a back press closes the newest overlay that is still open, and then leaves the press alone", () => {
  const closed: string[] = [];
  const open = (name: string) => registerBackClose(() => closed.push(name));
  open("sheet");
  const closeDialog = open("dialog");
  open("scanner");

  expect(popBackHandler()).toBe(true);
  closeDialog(); // with its own button
  expect(popBackHandler()).toBe(true);
  expect(closed).toEqual(["scanner", "sheet"]);

  closeDialog(); // once more, when it goes away
  expect(popBackHandler()).toBe(false);
});
