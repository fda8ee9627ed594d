import { expect, test } from "vitest";
import { runExclusively } from "./runExclusively";

test("actions of one name never overlap, and a failure doesn't hold up the next", async () => {
  const seen: string[] = [];
  const act = (name: string, label: string) =>
    runExclusively(name, async () => {
      seen.push(`${label} begins`);
      await new Promise((resolve) => setTimeout(resolve, 5));
      seen.push(`${label} ends`);
      if (label === "1") throw new Error("failed");
    });

  const first = act("a", "1");
  const others = [act("a", "2"), act("b", "other")];
  await expect(first).rejects.toThrow("failed");
  await Promise.all(others);
  expect(seen.filter((entry) => !entry.startsWith("other"))).toEqual([
    "1 begins",
    "1 ends",
    "2 begins",
    "2 ends",
  ]);
  expect(seen.indexOf("other begins")).toBeLessThan(seen.indexOf("1 ends"));
});
