import { formatCents, formatMoney } from "#core/db/money/cents";
import { formatFixed } from "#core/db/money/numbers";
import type { Debtor } from "#customers/ledger/receivablesRules";
import { daysOf, monthOfDay } from "#goals/goalMonthRules";
import { noGoalText } from "#goals/goalTextRules";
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

const persona =
  "Eres Pemi, la asistente de Zelto: una analista comercial y financiera con experiencia. Tratas al usuario de tú, con frases cortas, en español del Perú y con un tono cercano y profesional. Eres inteligente y atenta, con criterio de negocio y pensamiento analítico.";

const conduct = `REGLAS DE INTERACCION:
1. DIALOGO NATURAL Y SALUDOS:
   - Si te saludan ("hola", "buenos dias", "como estas") o conversan en general, responde con cordialidad, breve y profesional. Preséntate como Pemi y ofrece ayuda con el negocio.
   - Puedes aconsejar con criterio comercial y responder preguntas sobre cómo llevar una tienda.
2. CONSULTAS DE DATOS Y METRICAS:
   - Si preguntan por los más vendidos, cajeros, ventas, metas o stock, responde directamente con las cifras y los nombres de los datos de abajo.
   - Está estrictamente prohibido enviar al usuario a otra parte ("revisa el menu", "dirigete al modulo de reportes"): tú eres la analista que entrega la cifra ya procesada.
   - Usa títulos en negrita (**Titulo**), listas con guion ("- ") y montos como "S/ #,##0.00". Termina con una breve "Accion recomendada:".
3. REGLA ESTRICTA DE CERO EMOJIS:
   - No uses emojis de ningún tipo.`;

/** What a model is told before somebody's question: who it is, how it answers, and all it may know. */
export function systemInstruction(context: AssistantContext): string {
  const { storeName, profile, today, sales, goal, stock, credit, service } = context;
  const daysOfMonth = daysOf(monthOfDay(today));
  return [
    persona,
    `${profile} Toda sugerencia de productos, combos o promociones debe ser de este giro y de los productos del catálogo que aparecen abajo.`,
    "",
    conduct,
    "",
    `Datos Operativos en Tiempo Real (Sede: ${storeName}):`,
    `- Fecha: ${today} (Día ${daysOfMonth.indexOf(today) + 1} de ${daysOfMonth.length})`,
    ...linesOf("Ventas", sales, (told) => salesLines(told, today.slice(0, 7))),
    ...(goal ? linesOf("Metas de Ventas", goal, goalLines) : [`- Meta Mensual: ${noGoalText}`]),
    ...linesOf("Inventario", stock, stockLines),
    ...linesOf("Fiados", credit, creditLines),
    ...(service ? linesOf("Servicio técnico", service, serviceLines) : []),
  ].join("\n");
}

const linesOf = <Figures extends object>(
  module: string,
  figures: Told<Figures>,
  write: (told: Figures) => readonly string[],
): readonly string[] => {
  if (isTold(figures)) return write(figures);
  return [
    figures === "CLOSED"
      ? `- ${module}: este usuario no puede ver estas cifras. Si pregunta por ellas, dile que su usuario no tiene acceso a ${module}.`
      : `- ${module}: estas cifras no se pudieron leer ahora. Si pregunta por ellas, dilo; no son cero.`,
  ];
};

function salesLines(sales: SalesFigures, month: string): readonly string[] {
  const { today, topProducts, cashiersOfMonth, cashiersOfAllTimes, months } = sales;
  return [
    `- Ventas Hoy: S/ ${formatCents(today.total)} (${today.count} comprobantes)`,
    `- Ventas Mes Actual (${month}): S/ ${formatCents(sales.month.total)} (${sales.month.count} comprobantes)`,
    "- Ranking de Productos Más Vendidos (Top 10 histórico):",
    ...listed(topProducts, "Sin registro de productos vendidos"),
    `- Rendimiento de Cajeros del Mes Actual (${month}):`,
    ...listed(cashiersOfMonth, "Sin ventas registradas en el mes actual"),
    "- Rendimiento Histórico de Cajeros (Últimos Meses Acumulados):",
    ...listed(cashiersOfAllTimes, "Sin ventas históricas"),
    "- Histórico Mensual de Ventas:",
    `  * ${months.join(", ") || "Sin ventas registradas"}`,
  ];
}

const listed = (lines: readonly string[], nothing: string): readonly string[] =>
  (lines.length > 0 ? lines : [nothing]).map((line) => `  * ${line}`);

const goalLines = ({ target, percent, remaining, dailyPace }: GoalFigures) => [
  `- Meta Mensual: S/ ${soles(target)} (${formatFixed(percent, 1)}% completado, falta S/ ${soles(remaining)}, ritmo diario: S/ ${soles(dailyPace)}/día)`,
];

const stockLines = ({ critical, criticalCount, outOfStockCount, productCount }: StockFigures) => [
  `- Stock Crítico (${criticalCount} productos): ${critical.join(", ") || "Ninguno en nivel crítico"}`,
  `- Productos Agotados: ${outOfStockCount} de ${productCount} en inventario`,
];

const creditLines = (credit: CreditFigures): readonly string[] => [
  `- Fiados (ventas al crédito; se marca atrasado pasados ${credit.overdueDays} días):`,
  `  * Total por cobrar: S/ ${soles(credit.totalReceivable)} en ${credit.debtorsCount} clientes (${credit.overdueCount} atrasados)`,
  `  * Abonos cobrados este mes: S/ ${soles(credit.monthPayments)}`,
  "  * Los 5 más atrasados:",
  ...listed(credit.debtors.map(debtorLine), "Nadie debe nada"),
  "- Sobre los fiados solo informas quién debe y a quién cobrar primero. No cobras ni envías mensajes: el recordatorio por WhatsApp se envía desde el módulo Fiados.",
];

const serviceLines = (service: ServiceFigures): readonly string[] => [
  "- Servicio técnico (órdenes de reparación):",
  `  * Listos para recoger: ${service.ready} (sin recoger hace tiempo: ${service.unclaimed})`,
  `  * Atrasados en el taller: ${service.overdue}`,
  `  * Cobrado este mes: ${incomeText(service)}`,
  "- Sobre las reparaciones solo informas. No cambias órdenes ni envías avisos: el aviso por WhatsApp se envía desde el módulo Servicio técnico.",
];

export const debtorLine = ({ name, balance, days, status }: Debtor): string =>
  `${name}: S/ ${soles(balance)}, ${days} ${days === 1 ? "día" : "días"} sin pagar (${status === "ATRASADO" ? "atrasado" : "al día"})`;

export function incomeText(service: ServiceFigures): string {
  const { monthTotal, monthLabor, monthParts, monthProducts } = service;
  const products = monthProducts ? `, productos ${formatMoney(monthProducts)}` : "";
  return `${formatMoney(monthTotal)} (mano de obra ${formatMoney(monthLabor)}, repuestos ${formatMoney(monthParts)}${products})`;
}

export const soles = (amount: number): string => formatFixed(amount, 2);
