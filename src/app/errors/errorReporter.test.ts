import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ErrorReporter } from "./errorReporter";

const serviceUrl = "https://errores.example/informes";
const webhookUrl = "https://chat.example/webhook";
const post = vi.fn<(url: string, request: RequestInit) => Promise<Response>>();

beforeEach(() => {
  post.mockReset().mockResolvedValue(new Response());
  vi.stubGlobal("fetch", post);
  vi.stubGlobal("window", {});
  vi.stubGlobal("location", { pathname: "/" });
  vi.spyOn(Math, "random").mockReturnValue(0.5); // this page load is not traced
  vi.spyOn(console, "error").mockReturnValue();
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const sentTo = (address: string) =>
  post.mock.calls
    .filter(([url]) => url === address)
    .map(([, request]) => JSON.parse(String(request.body)));

test("a failure reaches the service with its tags and the chat with its four lines", async () => {
  const reporter = new ErrorReporter({ serviceUrl, webhookUrl });
  await reporter.captureException(new Error("Falta el precio"), {
    screen: "POS",
    tenantId: "bodega",
  });

  expect(sentTo(serviceUrl)).toMatchObject([
    {
      message: "Falta el precio",
      environment: "desktop",
      tags: { tenantId: "bodega", storeId: "default", screen: "POS" },
    },
  ]);
  expect(sentTo(webhookUrl)).toEqual([
    {
      content: "Alerta Zelto: Se detecto una incidencia en produccion.",
      embeds: [
        {
          title: "Incidencia en POS",
          color: 14753096,
          fields: [
            { name: "Mensaje", value: "Falta el precio" },
            { name: "Inquilino / Tienda", value: "bodega / Caja" },
            { name: "Usuario", value: "Sesion Activa" },
            { name: "Timestamp", value: expect.any(String) },
          ],
        },
      ],
    },
  ]);
});

test.each<[unknown, string]>([
  [new Error(""), "Sin mensaje"],
  ["se cayó la caja", "se cayó la caja"],
])("%o is reported as %j", async (failure, message) => {
  await new ErrorReporter({ serviceUrl: "", webhookUrl }).captureException(failure);
  expect(sentTo(webhookUrl)[0].embeds[0].fields[0].value).toBe(message);
});

test("without settings nothing is sent, and a failing report is no failure", async () => {
  await new ErrorReporter({ serviceUrl: "", webhookUrl: "" }).captureException(new Error("x"));
  expect(post).not.toHaveBeenCalled();

  post.mockRejectedValue(new TypeError("Failed to fetch"));
  await new ErrorReporter({ serviceUrl, webhookUrl }).captureException(new Error("x"));
  expect(post).toHaveBeenCalledTimes(2); // the chat is told although the service can't be reached
});
