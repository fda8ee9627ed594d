// `npm run dev`: the application straight from its sources, so that a change shows at once, with the
// server behind it. Changes of the server count after a restart.
import { buildServer, runServer } from "./build.mjs";

// An older Node can't even load it: the import above says so first.
const { createServer } = await import("vite");

buildServer();

const port = Number(process.env.PORT ?? 4400);
const address = `http://127.0.0.1:${port}`;
Object.assign(process.env, { HOST: "127.0.0.1", PORT: String(port + 1), SITE_URL: address });
const { paths } = await runServer();

const demoDevices = {
  name: "demo-devices",
  transformIndexHtml: () => [
    { tag: "script", attrs: { src: "/equipo/guion.js" }, injectTo: "head-prepend" },
  ],
};
const passOn = { target: `http://127.0.0.1:${port + 1}`, ws: true };
const pages = await createServer({
  logLevel: "warn",
  server: {
    host: "127.0.0.1",
    port,
    strictPort: true,
    proxy: {
      [`^/(${[...paths].filter((path) => /^\w+$/.test(path)).join("|")})(/|\\?|$)`]: passOn,
    },
  },
  plugins: process.argv.includes("--demo") ? [demoDevices] : [],
});
await pages.listen();
