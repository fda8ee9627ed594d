import type { Tenant } from "../records/tenant";
import { formatFixed, roundTo } from "./numbers";

const usualExchangeRate = 3.75;

/** Soles per dollar that the store takes. */
export const exchangeRateOf = (tenant: Pick<Tenant, "exchangeRateBuy"> | null): number =>
  tenant?.exchangeRateBuy || usualExchangeRate;

/** "3.75", "3.755" */
export const exchangeRateText = (rate: number): string =>
  formatFixed(rate, roundTo(rate, 2) === rate ? 2 : 3);
