import { warnOfFullBusinesses } from "./platform/fullBusinesses";
import { warnOwnersOfShops } from "./platform/platformOwners";
import { startServer } from "./server";
import { readSettings } from "./settings";
import { startAdvice } from "./startErrors";
import { startWarnings } from "./startWarnings";

const day = 24 * 3_600_000;

const shownMailsText = (address: string) => `
Los correos no salen de esta computadora. Se ven aquí, y quien abre esta dirección entra a cualquier cuenta:
  ${address}
Antes de que otros usen este servidor, también a través de un proxy como nginx, ponga SITE_URL y SMTP_URL, y haga
que el proxy mande X-Forwarded-For. Vea .env.example.`;

/** What `npm run dev` passes on to this server. */
export const { paths } = await run().catch((error: unknown) => {
  // A setting or a port, most of the time: the sentence is enough. Faults of ours come with their place.
  const sentence = error instanceof Error && error.name === "Error" ? error.message : error;
  console.error(startAdvice(error, process.argv.includes("--demo")) ?? sentence);
  process.exit(1);
});

async function run() {
  const settings = readSettings(process.env, process.argv);
  const server = await startServer(settings);
  const address = settings.siteUrl ?? server.address;
  console.log(`Zelto está en ${address}`);
  const warnings = [
    ...startWarnings(settings, address, process.env),
    ...(await warnOwnersOfShops(server.database, settings)),
  ];
  const warn = (warning: string) => console.warn(`\n${warning}`);
  warnings.forEach(warn);
  const warnOfSpace = async () => (await warnOfFullBusinesses(server.database)).forEach(warn);
  await warnOfSpace();
  setInterval(() => warnOfSpace().catch(console.warn), day).unref();
  if (settings.isDevelopment) console.log(shownMailsText(server.mailsAddress));
  const demo = await server.describeDemo();
  if (demo) console.log(demo);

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
  return server;
}
