import {
  adjustmentsOf,
  largestDelta,
  parseReviewAdjustments,
  parseReviewRequest,
  type ReviewAdjustment,
  reviewErrorMessages,
} from "#purchasing/orders/review/reviewRules";
import { RequestError } from "../tables/requestError";
import type { ModelService } from "./modelService";

const instructions = `Revisas el pedido de una tienda pequeña del Perú a su proveedor.
De cada producto recibes: ref; weeklyUnits, las unidades vendidas por semana, de la más antigua a la más reciente; stock, las unidades que hay; suggestedPacks, los empaques que se piensa pedir; packSize, las unidades de cada empaque; maxDelta, el mayor cambio permitido. El pedido tarda leadTimeDays días en llegar y debe alcanzar para orderEveryDays días más. today es la fecha de hoy: considera feriados y temporadas del Perú.
Propón un cambio solo donde los números muestran que suggestedPacks es claramente poco o demasiado: una tendencia, una semana fuera de lo común, una fecha que se acerca. Si el pedido está bien, no propongas nada.
Responde solo con JSON: {"adjustments":[{"ref":0,"deltaPacks":-2,"reason":"..."}]}. deltaPacks es un entero distinto de 0, entre -maxDelta y maxDelta. reason explica el cambio en español sencillo, en menos de 160 caracteres. Sin cambios: {"adjustments":[]}.`;

/** What a model would order otherwise. An empty list means that it found nothing to change, and nothing else. */
export async function reviewReorder(
  model: ModelService,
  body: unknown,
  caller: AbortSignal,
): Promise<readonly ReviewAdjustment[]> {
  const request = parseReviewRequest(body);
  if (!request) throw new RequestError(400, "BAD_REQUEST", reviewErrorMessages.BAD_REQUEST);

  const { items } = request;
  const question = {
    ...request,
    items: items.map((item) => ({ ...item, maxDelta: largestDelta(item) })),
  };
  const answer = await model.askForJson(
    [
      { role: "system", content: instructions },
      { role: "user", content: JSON.stringify(question) },
    ],
    caller,
  );
  const proposed = adjustmentsOf(answer);
  const accepted = parseReviewAdjustments(answer, items);
  if (proposed && (accepted.length > 0 || proposed.length === 0)) return accepted;
  throw new RequestError(502, "AI_UNAVAILABLE", reviewErrorMessages.AI_UNAVAILABLE);
}
