import { defineConfig } from "vite";

/** Builds the server into one file that runs on plain Node; packages stay in node_modules. */
export default defineConfig({
  build: {
    ssr: "backend/server/main.ts",
    outDir: "dist/server",
    target: "node20",
    // Names in error reports should be those of the code.
    minify: false,
  },
});
