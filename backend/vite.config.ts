import { fileURLToPath } from "node:url";
import { defineConfig } from "vite";

/** Builds the server into one file that runs on plain Node; packages stay in node_modules. */
export default defineConfig({
  // Rules that hold on both sides are those of the application.
  resolve: {
    alias: [{ find: /^#/, replacement: fileURLToPath(new URL("../src/", import.meta.url)) }],
  },
  build: {
    ssr: "backend/server/main.ts",
    outDir: "dist/server",
    target: "node20",
    copyPublicDir: false,
    // Names in error reports should be those of the code.
    minify: false,
  },
});
