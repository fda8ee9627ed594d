import { formatCents } from "#core/db/money/cents";
import { formatFixed } from "#core/db/money/numbers";
import {
  type AssistantContext,
  type CreditFigures,
  type GoalFigures,
  isTold,
  type SalesFigures,
  type ServiceFigures,
  type StockFigures,
  type Told,
} from "./assistantContextRules";
import { debtorLine, incomeText, soles } from "./assistantInstructionRules";

// What Pemi answers by herself, without a model: she looks for words in the question, and writes down the figures that
// belong to them.

const hasAnyOf =
  (...words: readonly string[]) =>
  (question: string): boolean =>
    words.some((word) => question.includes(word));

const isServiceQuestion = hasAnyOf(
  ...["reparac", "servicio tecnico", "servicio técnico", "taller", "recoger"],
  ...["orden de servicio", "equipos listos"],
);
const isCreditQuestion = hasAnyOf(
  ...["debe", "deuda", "adeuda", "fiado", "fiar", "cobr", "moroso", "atrasado"],
);
const isBestSellerQuestion = hasAnyOf(
  ...["mas vendido", "más vendido", "top producto", "lo que mas se vende", "lo que más se vende"],
  ...["mas sale", "más sale"],
);
const isCashierQuestion = hasAnyOf(
  ...["cajero", "rendimiento", "personal", "quien vendio", "quién vendió", "vendieron"],
);
const isAboutHistory = hasAnyOf("meses", "historico", "histórico", "ultimo", "último");
const isStockQuestion = hasAnyOf("stock", "critico", "inventario");
const isGoalQuestion = hasAnyOf("meta", "objetivo", "run-rate");
const isGreeting = hasAnyOf(
  ...["hola", "buenos dias", "buenos días", "buenas tardes", "buenas noches"],
  ...["como estas", "cómo estás", "que tal", "qué tal"],
);

export function offlineAssistantAnswer(question: string, context: AssistantContext): string {
  const asked = question.toLowerCase();
  const { today, sales, goal, stock, credit, service } = context;
  const month = today.slice(0, 7);
  let lines: readonly string[];
  if (service && isServiceQuestion(asked)) {
    lines = answerFrom("Servicio técnico", service, (told) => serviceAnswer(told, today));
  } else if (isCreditQuestion(asked)) {
    lines = answerFrom("Fiados", credit, (told) => creditAnswer(told, today));
  } else if (isBestSellerQuestion(asked)) {
    const count = hasAnyOf("5", "cinco")(asked) ? 5 : 10;
    lines = answerFrom("Ventas", sales, (told) => bestSellerAnswer(told, count));
  } else if (isCashierQuestion(asked)) {
    const answer = isAboutHistory(asked) ? cashierHistoryAnswer : cashierMonthAnswer;
    lines = answerFrom("Ventas", sales, (told) => answer(told, month));
  } else if (isStockQuestion(asked)) {
    lines = answerFrom("Inventario", stock, (told) => stockAnswer(told, today));
  } else if (isGoalQuestion(asked)) {
    lines = answerFrom("Metas de Ventas", goal, (told) => goalAnswer(told, month));
  } else {
    lines = isGreeting(asked) ? greeting : summary(context);
  }
  return lines.join("\n");
}

const answerFrom = <Figures extends object>(
  module: string,
  figures: Told<Figures>,
  write: (told: Figures) => readonly string[],
): readonly string[] => {
  if (isTold(figures)) return write(figures);
  return figures === "CLOSED"
    ? [`Tu usuario no tiene acceso a ${module}: esas cifras te las da tu administrador.`]
    : [`No pude leer los datos de ${module} en este equipo. Vuelve a preguntarme en un momento.`];
};

const serviceAnswer = (service: ServiceFigures, today: string): readonly string[] => [
  `**Servicio técnico (${today}):**`,
  `- Listos para recoger: ${service.ready} (sin recoger hace tiempo: ${service.unclaimed})`,
  `- Atrasados en el taller: ${service.overdue}`,
  `- Cobrado este mes: ${incomeText(service)}`,
  "",
  "**Acción recomendada:** Avisar por WhatsApp a los clientes con equipos listos desde el módulo Servicio técnico.",
];

function creditAnswer(credit: CreditFigures, today: string): readonly string[] {
  const { debtors, totalReceivable, debtorsCount, overdueCount, overdueDays } = credit;
  if (debtors.length === 0) {
    return [
      `**Fiados (${today}):**`,
      "- Nadie te debe por ahora.",
      "",
      "**Acción recomendada:** Revisar el límite de crédito antes de fiar a un cliente nuevo.",
    ];
  }
  return [
    `**Fiados por cobrar (${today}):**`,
    `- Total: S/ ${soles(totalReceivable)} en ${debtorsCount} clientes, ${overdueCount} atrasados (más de ${overdueDays} días).`,
    `- Abonos cobrados este mes: S/ ${soles(credit.monthPayments)}`,
    "",
    "**A quién cobrar primero:**",
    ...debtors.map((debtor, index) => `${index + 1}. ${debtorLine(debtor)}`),
    "",
    "**Acción recomendada:** Enviar el recordatorio por WhatsApp desde el módulo Fiados, empezando por el cliente más atrasado.",
  ];
}

const listed = (lines: readonly string[], nothing: string): readonly string[] =>
  (lines.length > 0 ? lines : [nothing]).map((line) => `- ${line}`);

const bestSellerAnswer = ({ topProducts }: SalesFigures, count: number): readonly string[] => [
  `**Ranking de Productos Más Vendidos (Top ${count}):**`,
  ...listed(topProducts.slice(0, count), "Sin registro de productos vendidos aún."),
  "",
  "**Acción recomendada:** Monitorear el inventario de estos artículos líderes para garantizar abastecimiento continuo.",
];

const cashierHistoryAnswer = (sales: SalesFigures): readonly string[] =>
  cashierAnswer(
    "**Rendimiento Histórico de Cajeros (Últimos Meses):**",
    sales.cashiersOfAllTimes,
    sales,
  );

const cashierMonthAnswer = (sales: SalesFigures, month: string): readonly string[] =>
  cashierAnswer(`**Rendimiento de Cajeros del Mes (${month}):**`, sales.cashiersOfMonth, sales);

const cashierAnswer = (
  title: string,
  wanted: readonly string[],
  { cashiersOfAllTimes }: SalesFigures,
): readonly string[] => [
  title,
  ...listed(
    wanted.length > 0 ? wanted : cashiersOfAllTimes,
    "Sin ventas registradas por cajeros aún.",
  ),
  "",
  "**Acción recomendada:** Asignar turnos estratégicos al cajero con mayor efectividad para elevar el ticket promedio comercial.",
];

const stockAnswer = (stock: StockFigures, today: string): readonly string[] => [
  `**Auditoría de Stock y Existencias (${today}):**`,
  `- Productos en stock crítico (1 a 5 unidades): ${stock.criticalCount}`,
  `- Detalle prioritario: ${stock.critical.join(", ") || "Ningún producto en nivel crítico."}`,
  `- Productos agotados (stock 0): ${stock.outOfStockCount} de ${stock.productCount} artículos en catálogo.`,
  "",
  "**Acción recomendada:** Ingresar al módulo de Recepción de Mercadería para emitir órdenes de compra prioritarias.",
];

const goalAnswer = (goal: GoalFigures, month: string): readonly string[] => [
  `**Meta de Ventas del Mes (${month}):**`,
  `- Monto objetivo: S/ ${soles(goal.target)}`,
  `- Ventas acumuladas: S/ ${soles(goal.sold)} (${formatFixed(goal.progressPct, 1)}% completado)`,
  `- Saldo pendiente: S/ ${soles(goal.remaining)}`,
  `- Ritmo diario requerido: S/ ${soles(goal.dailyPace)} al día.`,
  "",
  "**Acción recomendada:** Mantener incentivos de venta cruzada en caja para asegurar el ritmo diario requerido.",
];

const greeting: readonly string[] = [
  "**Pemi (modo sin conexión)**",
  "",
  "Hola, soy Pemi. Ahora trabajo con los datos de este equipo.",
  "Puedo ayudarte a revisar al instante:",
  "- Productos mas vendidos",
  "- Rendimiento de cajeros",
  "- Stock critico y agotados",
  "- Avance de meta mensual",
  "- Fiados: quien te debe y a quien cobrar primero",
  "",
  "**Acción recomendada:** Escribe tu consulta comercial para analizar los datos de la tienda.",
];

function summary({ today, sales, goal, stock }: AssistantContext): readonly string[] {
  const ofGoal = isTold(goal) ? ` (${formatFixed(goal.progressPct, 1)}% de meta)` : "";
  return [
    `**Resumen Operativo de Tienda (${today}):**`,
    ...summaryLines("Ventas", sales, (told) => [
      `- Ventas de hoy: S/ ${formatCents(told.today.total)} (${told.today.count} comprobantes)`,
      `- Ventas acumuladas del mes: S/ ${formatCents(told.month.total)}${ofGoal}`,
    ]),
    ...summaryLines("Inventario", stock, ({ criticalCount }) => [
      `- Artículos en stock crítico: ${criticalCount} productos`,
    ]),
    ...(isTold(sales) ? [`- Rendimiento de cajeros: ${cashiersInALine(sales)}`] : []),
    "",
    "**Acción recomendada:** Puedes consultar directamente sobre productos más vendidos, cajeros, stock crítico o metas.",
  ];
}

const summaryLines = <Figures extends object>(
  module: string,
  figures: Told<Figures>,
  write: (told: Figures) => readonly string[],
): readonly string[] =>
  isTold(figures)
    ? write(figures)
    : answerFrom(module, figures, write).map((sentence) => `- ${sentence}`);

const cashiersInALine = ({ cashiersOfMonth, cashiersOfAllTimes }: SalesFigures): string =>
  (cashiersOfMonth.length > 0 ? cashiersOfMonth : cashiersOfAllTimes).join(", ") ||
  "Sin ventas aún";
