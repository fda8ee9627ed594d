import { defineConfig } from "vitest/config";

/** `npm run test:till`: it needs the built programs, CUPS and wine, which the ordinary tests do without. */
export default defineConfig({
  test: { include: ["till/packing/*.slow.ts"], testTimeout: 180_000, hookTimeout: 600_000 },
});
