import { fileURLToPath } from "node:url";
import { defineConfig } from "vitest/config";

export default defineConfig({
  resolve: {
    alias: [{ find: /^#/, replacement: `${fileURLToPath(new URL("./src", import.meta.url))}/` }],
  },
  test: {
    include: ["{src,backend,testing,till}/**/*.test.{ts,tsx}"],
    setupFiles: ["./testing/unitSetup.ts"],
  },
});
