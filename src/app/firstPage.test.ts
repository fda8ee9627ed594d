import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

const staticImport = /^(?:import|export) (?!type )(?:[^;"]*? from )?"([#.][^"]+)"/gm;

/** Everything that a browser fetches before the sign-in form is there. */
function firstModules(): string[] {
  const modules = new Set(["src/main.tsx"]);
  for (const module of modules) {
    for (const [, path = ""] of readFileSync(module, "utf8").matchAll(staticImport)) {
      const file = path.startsWith("#") ? `src/${path.slice(1)}` : join(module, "..", path);
      const found = [`${file}.ts`, `${file}.tsx`].find((name) => existsSync(name));
      if (found) modules.add(found);
    }
  }
  return [...modules];
}

test("the sign-in form waits for nothing with which people sell, count or buy", () => {
  const modules = firstModules();
  expect(modules).toContain("src/access/signIn/LoginScreen.tsx");
  const others = modules.filter((module) => !/^src\/(main|core|app|access|admin)\b/.test(module));
  expect(others).toEqual(["src/salon/display/useDisplayOpen.ts"]);
});
