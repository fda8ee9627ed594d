/** After how many days an unpaid credit sale can be late. */
export const overdueDayChoices = [7, 15, 30, 45, 60] as const;

/** What a store decided, or 15. */
export const effectiveOverdueDays = (setting: number | null | undefined): number =>
  Number.isInteger(setting) && Number(setting) > 0 ? Number(setting) : 15;
