import { startServer } from "./server";
import { readSettings } from "./settings";

const settings = readSettings(process.env);
const server = await startServer(settings);
console.log(`Zelto está en ${server.address}`);
if (settings.isDevelopment) console.log(`Los correos se ven en ${server.address}/correo`);

let isStopping = false;
for (const signal of ["SIGTERM", "SIGINT"] as const) {
  process.on(signal, () => {
    if (isStopping) return;
    isStopping = true;
    // Whoever doesn't hang up in time is cut off: nothing that was answered is lost by it.
    setTimeout(() => process.exit(0), 5000).unref();
    void server.stop().then(() => process.exit(0));
  });
}
