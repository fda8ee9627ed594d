import { expect, test } from "vitest";
import { guardNavigation, setNavigationGuard } from "./navigationGuard";

test("whoever leaves a page with two unsaved forms is asked by both", () => {
  const steps: string[] = [];
  let proceed = () => {};
  const form = (name: string) =>
    setNavigationGuard((goOn) => {
      steps.push(name);
      proceed = goOn;
      return true;
    });
  const saveFirst = form("first");
  const saveSecond = form("second");
  const leave = () => guardNavigation(() => steps.push("left"));

  expect(leave()).toBe(false);
  proceed();
  expect(steps).toEqual(["second", "first"]);
  proceed();
  expect(steps.at(-1)).toBe("left");

  saveSecond();
  expect(leave()).toBe(false);
  saveFirst();
  expect(leave()).toBe(true);
});

test("what outlives its screen is only asked about when its workplace is left", () => {
  const takeAway = setNavigationGuard(() => true, "WORKPLACE");
  expect(guardNavigation(() => {})).toBe(true);
  expect(guardNavigation(() => {}, "WORKPLACE")).toBe(false);
  takeAway();
});
