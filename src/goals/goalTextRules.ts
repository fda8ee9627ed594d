import { formatFixed } from "#core/db/money/numbers";

export const percentText = (percent: number): string => `${formatFixed(percent, 1)}%`;

export const noGoalText = "Aún no has definido una meta mensual para esta tienda.";
