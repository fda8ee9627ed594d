import { type Context, Hono } from "hono";
import type { ServerEnv } from "../serverEnv";
import { parseBody } from "../tables/requestBody";
import { toRequestError } from "../tables/requestError";
import { BillingError } from "./billingError";
import type { Companies } from "./companies";
import type { Input } from "./companyConfig";
import type { TaxDocuments } from "./taxDocuments";

/** Where tills hand in documents, and administrators set up the company that issues them. */
export function billingRoutes(companies: Companies, documents: TaxDocuments): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();

  routes.onError((error, context) => {
    if (error instanceof BillingError) return context.json(error.body, error.status);
    const { status, message } = toRequestError(error);
    // For a till 409 and 422 would be final: what isn't a refusal of ours can pass another time.
    return context.json({ error: message }, status === 422 ? 503 : status);
  });

  for (const endpoint of ["boleta", "invoice", "credit-note", "register-signed"]) {
    routes.post(`/${endpoint}`, async (context) => {
      const body = await inputOf(context);
      const { xml_signed_base64 } = body;
      const tillsXml =
        endpoint === "register-signed" && typeof xml_signed_base64 === "string"
          ? Buffer.from(xml_signed_base64, "base64").toString("utf8")
          : undefined;
      const answer = await documents.handIn(context.var.caller, body, tillsXml);
      return context.json(answer.body, answer.isSettled ? 200 : 202);
    });
  }

  routes.get("/documents/:store/:key", async (context) => {
    const { store, key } = context.req.param();
    return context.json(await documents.readFiles(context.var.caller, store, key));
  });

  const company = "/admin/companies/:store";
  const storeOf = (context: Context<ServerEnv>) => context.req.param("store") ?? "";
  routes.get(`${company}/config`, async (context) =>
    context.json(await companies.readConfig(context.var.caller, storeOf(context))),
  );
  routes.put(`${company}/config`, async (context) =>
    context.json(
      await companies.saveConfig(context.var.caller, storeOf(context), await inputOf(context)),
    ),
  );
  routes.get(`${company}/certificate`, async (context) =>
    context.json(await companies.readCertificate(context.var.caller, storeOf(context))),
  );
  routes.put(`${company}/certificate`, async (context) =>
    context.json(
      await companies.saveCertificate(context.var.caller, storeOf(context), await inputOf(context)),
    ),
  );
  routes.post(`${company}/signing-key`, async (context) => {
    context.header("Cache-Control", "no-store");
    const input = await inputOf(context);
    return context.json(
      await companies.giveSigningKey(context.var.caller, storeOf(context), input),
      201,
    );
  });

  return routes;
}

async function inputOf(context: Context<ServerEnv>): Promise<Input> {
  const body = parseBody(await context.req.text());
  return typeof body === "object" && body !== null && !Array.isArray(body) ? (body as Input) : {};
}
