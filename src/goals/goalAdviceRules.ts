/*
 * Picks one of five fixed texts from a goal, the amount sold and today's date. The checks run in a
 * set order and the first that fits wins, so a missing goal outranks the season, and the season
 * outranks a month without sales. Only then is the pace compared, and meeting it exactly counts as
 * ahead.
 */
import type { Soles } from "#core/db/money/cents";
import { multiplyRounded } from "#core/db/money/numbers";
import { daysOf, monthOfDay } from "./goalMonthRules";

export interface GoalAdvice {
  readonly title: string;
  readonly text: string;
}

/** A word on how a goal stands, by today's date whatever its month. */
export function goalAdvice(goal: Soles, sold: Soles, today: string): GoalAdvice {
  if (goal <= 0) return advice.noGoal;
  if (isHighSeason(today)) return advice.highSeason;
  if (sold <= 0) return advice.start;
  // Both sides times the days of the month: nothing is rounded.
  const soldSoFar = multiplyRounded(sold, daysOf(monthOfDay(today)).length, 2);
  // On July 10 a goal of 3100 gives 3100 × 10 = 31,000. Sales of 1000 give 1000 × 31 = 31,000 and
  // are ahead; 999.99 gives 30,999.69 and is behind.
  const expectedSoFar = multiplyRounded(goal, Number(today.slice(8)), 2);
  return soldSoFar >= expectedSoFar ? advice.ahead : advice.behind;
}

/** The last week of October and all of December. */
function isHighSeason(today: string): boolean {
  const monthAndDay = today.slice(5);
  return monthAndDay >= "12-01" || (monthAndDay >= "10-25" && monthAndDay <= "10-31");
}

/**
 * The satisfies clause checks the shape of each entry and keeps the exact keys, so a misspelt one
 * doesn't compile.
 */
const advice = {
  noGoal: {
    title: "Meta no definida",
    text: "Aún no se ha establecido una meta de ventas para este periodo. Define una para obtener recomendaciones y proyecciones.",
  },
  highSeason: {
    title: "Preparación para Festividades",
    text: "Se aproxima una fecha festiva o temporada alta. Asegura el stock de productos clave y prepara al personal extra.",
  },
  ahead: {
    title: "Ritmo de ventas superior al esperado",
    text: "Mantén la estrategia actual. Considera premiar al personal si la tendencia se mantiene hasta fin de mes.",
  },
  behind: {
    title: "Ritmo de ventas por debajo de la meta",
    text: "Se recomienda activar promociones en horarios de menor afluencia o impulsar productos ancla para recuperar el ritmo.",
  },
  start: {
    title: "Inicio de periodo de ventas",
    text: "Define las promociones tempranas del mes para asegurar un buen punto de partida y establecer una tendencia positiva.",
  },
} as const satisfies Record<string, GoalAdvice>;
