import { type Context, Hono } from "hono";

/** What the application may ask of this computer, by name. The message of a failure is shown as it is. */
export type HostCommands = Readonly<
  Record<string, (args: Record<string, unknown>, context: Context) => unknown>
>;

export const hostPath = "/equipo";
const scriptPath = `${hostPath}/guion.js`;

interface HostOptions {
  readonly commands: HostCommands;
  /** The text of the script, which every page gets. */
  readonly script: (context: Context) => string;
  /** `key` is what the page sent. Pages of other sites can't send any. */
  readonly mayCommand: (context: Context, key: string) => boolean;
}

/** The side of the host that its pages see: their script, and the commands that it passes on. */
export function hostRoutes({ commands, script, mayCommand }: HostOptions): Hono {
  const routes = new Hono();

  routes.get(scriptPath, (context) =>
    context.body(script(context), 200, {
      "Content-Type": "text/javascript; charset=utf-8",
      "Cache-Control": "no-store",
      // Another site that is open in the same browser must not run it.
      "Cross-Origin-Resource-Policy": "same-origin",
    }),
  );

  routes.post(`${hostPath}/*`, async (context, next) => {
    const key = context.req.header("x-zelto-key");
    if (key && mayCommand(context, key)) return next();
    return context.json({ error: "Abre Zelto con su icono." }, 403);
  });

  routes.post(`${hostPath}/comandos/:name`, async (context) => {
    const name = context.req.param("name");
    const command = Object.hasOwn(commands, name) ? commands[name] : undefined;
    if (!command) return context.json({ error: `Esta caja no conoce la orden ${name}.` }, 404);
    try {
      return context.json({ value: (await command(await context.req.json(), context)) ?? null });
    } catch (error) {
      return context.json({ error: error instanceof Error ? error.message : String(error) }, 500);
    }
  });

  return routes;
}

/** Puts the script before everything else that a page brings. */
export async function addHostScript(context: Context): Promise<void> {
  const type = context.res.headers.get("Content-Type") ?? "";
  if (!type.startsWith("text/html")) return;
  const page = await context.res.text();
  context.res.headers.delete("Content-Length");
  context.res = context.html(page.replace("<head>", `<head><script src="${scriptPath}"></script>`));
}
