import type { ModuleId } from "#admin/modules/modulePermissionRules";
import { searchText } from "#core/searchText";
import { monthOfDay, nameOfMonth } from "#goals/goalMonthRules";
import { type AssistantContext, isTold } from "./assistantContextRules";

// What somebody asks, told by the words alone. Pemi has few figures without a model: a question gets them only if they
// answer all of it. A word that a subject doesn't know asks for something else: for yesterday, or for one product.

/** What Pemi can answer by herself. */
export type Topic =
  "SERVICE" | "CREDIT" | "CASHIERS" | "BEST_SELLERS" | "STOCK" | "GOAL" | "SUMMARY" | "GREETING";

interface Subject {
  readonly topic: Topic;
  /** A question is about it if it holds this. */
  readonly sign: RegExp;
  /** All that it may say besides, apart from small words. */
  readonly words: RegExp;
}

/** As people write in a hurry, or by ear. */
const slips: readonly (readonly [written: RegExp, meant: string])[] = [
  [/\bh?oi\b|\boy\b/g, "hoy"],
  [/\be\b/g, "he"],
  [/\b[qk]e?\b/g, "que"],
  [/\bki/g, "qui"],
  [/\bku/g, "cu"],
  [/\bdev(?=en?\b)/g, "deb"],
  [/\bb(?=en[dt])/g, "v"],
  [/\bi[mn]b/g, "inv"],
  [/\be?stoc?k?\b/g, "stock"],
  [/\bseptiembre\b/g, "setiembre"],
];

const questionText = (question: string): string =>
  slips.reduce((text, [written, meant]) => text.replace(written, meant), searchText(question));

/** A star stands for any ending. */
const wordsOf = (list: string): RegExp =>
  new RegExp(`^(?:${list.replaceAll("*", "\\w*").replaceAll(" ", "|")})$`);

const courtesies =
  /\b(?:hola|buen[oa]?s? (?:dias?|tardes?|noches?)|como estas?|que tal|gracias|por favor|porfa\w*|pemi)\b/g;

const smallWords = wordsOf(
  "a ahora al algo algun alguna aqui como con cual cuales da dame de del dime el en es esta estado estan estas este fue " +
    "ha han hasta hay he hemos hubo la las le les lo los me mi mis momento muestrame negocio nos nuestra nuestro o para " +
    "puedes quiero revisa revisar saber se si son su te tenemos tengo tiene tienda tu un una va vamos van ver voy y ya",
);

const soldWords =
  "cuanto facturado facturamos facture hecho hice hicimos llev* total vendi vendido vendieron vendimos vendio " +
  "venta ventas";

/** The first one that fits counts. */
const subjects: readonly Subject[] = [
  {
    topic: "SERVICE",
    sign: /reparac|servicio tecnico|taller/,
    words: wordsOf("hoy que reparac* resum* servicio taller tecnico"),
  },
  {
    topic: "SERVICE",
    sign: /listos|listas|atrasad|recoger/,
    words: wordsOf(
      "atrasad* cuant* equipo* hoy listas listos orden ordenes por recoger reparac* servicio sin taller tecnico",
    ),
  },
  {
    topic: "SERVICE",
    sign: /(?:cobr|ingres).*(?:reparac|servicio|taller)/,
    words: wordsOf("cobr* cuanto ingres* mes por reparac* servicio taller tecnico"),
  },
  {
    topic: "CREDIT",
    sign: /\b(?:deben?|deud|adeud|fiad|fiar|cobrar|cobro|moros|atrasad)/,
    words: wordsOf(
      "adeud* atrasad* cliente* cobrar cobro cuant* debe deben deud* dinero falta fiado* fiar moros* plata por " +
        "primero que quien quienes total",
    ),
  },
  {
    topic: "CREDIT",
    sign: /abon|(?:cobr|pag).*(?:deud|fiad)/,
    words: wordsOf("abon* cliente* cobr* cuanto deud* fiado* mes pag* por"),
  },
  {
    topic: "CASHIERS",
    sign: /cajer|personal|rendimiento|vendedor|quien.* vend/,
    words: wordsOf(
      "cada cajer* cuantas cuanto historic* hizo mas mejor* menos mes meses peor* personal por que quien quienes " +
        "ranking rendimiento ultimos vend* ventas",
    ),
  },
  {
    topic: "BEST_SELLERS",
    sign: /mas (?:se )?(?:sale|vend)|(?:sale|vend\w*) mas|\btop\b/,
    words: wordsOf("articulo* cinco diez historic* mas producto* que ranking sale* top vend* \\d+"),
  },
  {
    topic: "STOCK",
    sign: /critic|acab|poc[oa]|baj[oa]/,
    words: wordsOf(
      "acabando acabar* articulo* baj* critic* cuantos hoy inventario poco poca por producto* que stock",
    ),
  },
  {
    // What ran out is counted, but not named.
    topic: "STOCK",
    sign: /stock|inventario|agotad/,
    words: wordsOf("agotad* articulo* critic* cuantos hoy inventario producto* sin stock"),
  },
  {
    topic: "GOAL",
    sign: /\bmetas?\b|objetivo|run-rate/,
    words: wordsOf(
      "alcanz* avance cubrir cuanto cumpl* debemos debo dia diari* falta* hoy lleg* mensual mes meta objetivo por " +
        "progreso que rate ritmo run vend* ventas",
    ),
  },
  {
    topic: "SUMMARY",
    sign: /^/, // whatever isn't about anything else
    words: wordsOf(`comprobantes cuantas cuantos dia hoy informe reporte resum* todo ${soldWords}`),
  },
  {
    // How much it was, but not how many sales.
    topic: "SUMMARY",
    sign: /\bmes\b/,
    words: wordsOf(`acumulado dia hoy mes ${soldWords}`),
  },
];

type Asked = Pick<AssistantContext, "storeName" | "otherStores" | "service" | "canOpen">;

/** Null when Pemi has no figures for it. */
export function topicOf(question: string, context: AssistantContext): Topic | null {
  const { storeName, today, sales } = context;
  const asked = questionText(question)
    .replaceAll(questionText(storeName), " ")
    .replace(courtesies, " ")
    .replace(namesOfMonth(today), "mes");
  const cashiers = isTold(sales) ? wordsIn(questionText(sales.cashierNames.join(" "))) : [];
  const named = new Set(cashiers.filter((word) => !smallWords.test(word)));
  // What was sold "a Rosa" was sold to a customer, and "cuántas flores" or "flores vendí" are goods.
  const ofCashier = asked.replace(/(?<!\b(?:a|cuant[oa]s) )\b\w+/g, (word) =>
    named.has(word) ? "cajero" : word,
  );
  return (
    topicOfText(asked, context) ??
    (soldByAsker.test(asked) ? null : topicOfText(ofCashier, context))
  );
}

const soldByAsker = /\b(?:vendi|vendimos|hemos vendido|he vendido)\b/;

/** "diciembre", "diciembre de 2026" */
function namesOfMonth(today: string): RegExp {
  const month = monthOfDay(today);
  return new RegExp(`\\b${nameOfMonth(month)}\\b(?: del? ${month.year}\\b)?`, "gi");
}

function topicOfText(asked: string, { service }: Asked): Topic | null {
  const words = wordsIn(asked);
  if (words.length === 0) return "GREETING";
  const telling = words.filter((word) => !smallWords.test(word));
  const subject = subjects.find(
    ({ topic, sign, words: known }) =>
      (topic !== "SERVICE" || service) &&
      sign.test(asked) &&
      telling.every((word) => known.test(word)),
  );
  return subject?.topic ?? null;
}

const wordsIn = (text: string): string[] => text.match(/\w+/g) ?? [];

/** Where the answers are that Pemi doesn't have, as homes call it. The first word that fits counts. */
const modules: readonly (readonly [words: RegExp, module: ModuleId, name: string])[] = [
  [/tiendas|(?:cada|otra) tienda|\bsedes?\b|sucursal/, "REPORTS", "Reportes & Balances"],
  [/reparac|servicio tecnico|taller|equipo|recoger/, "SERVICE_ORDERS", "Servicio técnico"],
  [/atend/, "SALES_ANALYTICS", "Ventas por Período"],
  [/\bmesas?\b|comanda|cocina/, "SALON", "Salón"],
  [/receta|horn/, "PRODUCTION", "Recetas & Producción"],
  [/merma|vencid|malogr|\bbot(?:o|e|ar|ado|amos|aron)\b/, "WASTE", "Mermas y Pérdidas"],
  [/\bgan|perdiendo|utilidad|margen|rentab/, "REPORTS", "Reportes & Balances"],
  [/\bigv\b|impuesto|sunat|declar/, "ACCOUNTING", "Contabilidad & SIRE"],
  [/pedido|pedir|\bcomprar/, "PURCHASE_ORDERS", "Pedidos"],
  [/proveedor|\bcompr[aeo]/, "INVOICES", "Facturas Proveedores"],
  [/\bdeben?\b|deud|fiad|fiar|\bfie\b|abon|credito|moros/, "FIADOS", "Fiados"],
  [/\bmetas?\b|objetivo/, "SALES_GOALS", "Metas de Ventas"],
  [/cuesta|precio|\bvale\b|valor/, "PRODUCTS", "Productos & Precios"],
  [/stock|inventario|qued|agot|acab|insumo/, "INVENTORY", "Inventario"],
  [/faltante|sobrante|descuadr/, "AUDIT_HUB", "Auditoría Integral"],
  [
    /efectivo.*\bcajas?\b|\bcajas?\b.*efectivo|cuanto efectivo (?:hay|queda|tengo|tenemos)/,
    "SHIFT_AUDIT",
    "Arqueo",
  ],
  [/anul|yape|plin|tarjeta|efectivo|transferencia|cobr|boleta|factura/, "SALES", "Ventas"],
  [/\bcajas?\b|arqueo|cuadr|dinero|plata|turno/, "SHIFT_AUDIT", "Arqueo"],
  [/cliente/, "CRM", "Clientes"],
  [/quien|cajer|vendedor|\bhora|ticket/, "SALES_ANALYTICS", "Ventas por Período"],
  [/\bmas\b|menos|mejor|peor/, "REPORTS", "Reportes & Balances"],
  [
    /ayer|semana|quincena|mes|pasad|anterior|\b(?:dias|ano)\b|\d/,
    "SALES_ANALYTICS",
    "Ventas por Período",
  ],
  [/vend|venta/, "REPORTS", "Reportes & Balances"],
  [/producto/, "PRODUCTS", "Productos & Precios"],
];

/** The module that answers what Pemi can't, if a word of the question names one that this person may open. */
export function moduleFor(question: string, context: Asked): string | undefined {
  const asked = questionText(question);
  const isElsewhere = namesAnotherStore(asked, context);
  const found = modules.find(([words, module]) =>
    isElsewhere ? module === "REPORTS" : words.test(asked),
  );
  return found && context.canOpen(found[1]) ? found[2] : undefined;
}

/** By a word that this store's name doesn't hold: "del Parque". */
function namesAnotherStore(asked: string, { storeName, otherStores }: Asked): boolean {
  const own = new Set(wordsIn(questionText(storeName)));
  const others = otherStores.flatMap((name) => wordsIn(questionText(name)));
  const telling = new Set(others.filter((word) => word.length > 3 && !own.has(word)));
  return wordsIn(asked).some((word) => telling.has(word));
}
