import { readdirSync } from "node:fs";
import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { phonePage } from "./phone/phonePage";

const fromRoot = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The pages that only tests, measurements and developers open. */
const otherPages = () => [
  fromRoot("./muestrario.html"),
  ...["./testing/pages/", "./bench/"].flatMap((folder) =>
    readdirSync(fromRoot(folder))
      .filter((file) => file.endsWith(".html"))
      .map((file) => fromRoot(folder + file)),
  ),
];

/** Most tests open it before the application: with the others, it would load three times as much. */
const firstPage = fromRoot("./testing/pages/enterWorkplace.html");

const besideApplication = (input: string[]) => ({
  consumer: "client" as const,
  build: { emptyOutDir: false, copyPublicDir: false, rollupOptions: { input } },
});

/**
 * `vite build` makes what the shop runs; `vite build --mode test` adds every other page. Those are built by themselves:
 * with them, the application would come in twice as many files.
 */
export default defineConfig(({ mode }) => ({
  plugins: [react(), phonePage()],
  resolve: { alias: [{ find: /^#/, replacement: `${fromRoot("./src")}/` }] },
  build: {
    outDir: mode === "test" ? "dist/test-app" : "dist/app",
    target: "es2022",
    // What several screens need comes in one file: a hundred small ones cost a slow computer a third more time.
    rollupOptions: {
      output: {
        codeSplitting: {
          groups: [
            // A file begins after all that it imports: the clock must be right before the services are made.
            { name: "first", test: /boot[\\/](serverTime|uuidFallback)\.ts$/, priority: 1 },
            { name: "shared", minShareCount: 2 },
          ],
        },
      },
    },
  },
  ...(mode === "test" && {
    builder: {},
    environments: {
      client: {},
      pages: besideApplication(otherPages().filter((page) => page !== firstPage)),
      firstPage: besideApplication([firstPage]),
    },
  }),
}));
