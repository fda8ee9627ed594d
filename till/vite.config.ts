import { defineConfig } from "vite";

/** Builds the program into one file that needs nothing else, so that it can be packed together with Node. */
export default defineConfig({
  ssr: { noExternal: true },
  build: {
    ssr: "till/main.ts",
    outDir: "dist/till",
    target: "node20",
    copyPublicDir: false,
    minify: false,
    rollupOptions: { output: { format: "cjs", entryFileNames: "main.cjs" } },
  },
});
