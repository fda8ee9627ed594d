import { warnOwnersOfShops } from "./platform/platformOwners";
import { startServer } from "./server";
import { readSettings } from "./settings";
import { startAdvice } from "./startErrors";
import { startWarnings } from "./startWarnings";

const shownMailsText = (address: string) => `
Los correos no salen de esta computadora. Se ven aquí, y quien abre esta dirección entra a cualquier cuenta:
  ${address}
Antes de que otros usen este servidor, también a través de un proxy como nginx, ponga SITE_URL y SMTP_URL, y haga
que el proxy mande X-Forwarded-For. Vea .env.example.`;

try {
  await run();
} catch (error) {
  // A setting or a port, most of the time: the sentence is enough. Faults of ours come with their place.
  const sentence = error instanceof Error && error.name === "Error" ? error.message : error;
  console.error(startAdvice(error, process.argv.includes("--demo")) ?? sentence);
  process.exit(1);
}

async function run(): Promise<void> {
  const settings = readSettings(process.env, process.argv);
  const server = await startServer(settings);
  const address = settings.siteUrl ?? server.address;
  console.log(`Zelto está en ${address}`);
  const warnings = [
    ...startWarnings(settings, address, process.env),
    ...(await warnOwnersOfShops(server.database, settings)),
  ];
  for (const warning of warnings) console.warn(`\n${warning}`);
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
}
