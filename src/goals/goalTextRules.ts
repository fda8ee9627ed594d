import type { Soles } from "#core/db/money/cents";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import { formatFixed } from "#core/db/money/numbers";

export const percentText = (percent: number): string => `${formatFixed(percent, 1)}%`;

export const coveredTodayText = "La cuota de hoy ya está cubierta.";

export const remainingTodayText = (remainingToday: Soles): string =>
  remainingToday > 0 ? `Hoy faltan ${groupedMoney(remainingToday)}.` : coveredTodayText;

export const noGoalText = "Aún no has definido una meta mensual para esta tienda.";
