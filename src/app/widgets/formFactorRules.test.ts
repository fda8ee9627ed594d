import { expect, test } from "vitest";
import { type DevicePlatform, formFactorOf, orientationOf } from "./formFactorRules";

const touch = true;
const mouse = false;

test.each<[string, [number, number], DevicePlatform, boolean, string]>([
  ["the widest phone", [599, 900], "WEB", touch, "PHONE"],
  ["the narrowest tablet", [600, 900], "WEB", touch, "TABLET"],
  ["a phone on its side", [900, 599], "ANDROID", touch, "PHONE"],
  ["a small window with a mouse", [390, 844], "WEB", mouse, "DESKTOP"],
  ["an Android tablet with a mouse", [1180, 820], "ANDROID", mouse, "TABLET"],
  ["a touch screen at the till", [390, 844], "DESKTOP", touch, "DESKTOP"],
  ["a window that isn't laid out yet", [0, 0], "ANDROID", touch, "TABLET"],
  ["a window without a size", [Number.NaN, 844], "WEB", touch, "TABLET"],
])("%s", (_case, [widthPx, heightPx], platform, isPointerCoarse, expected) => {
  expect(formFactorOf({ widthPx, heightPx }, platform, isPointerCoarse)).toBe(expected);
});

test("a square window stands upright", () => {
  expect(orientationOf({ widthPx: 800, heightPx: 800 })).toBe("PORTRAIT");
  expect(orientationOf({ widthPx: 801, heightPx: 800 })).toBe("LANDSCAPE");
});
