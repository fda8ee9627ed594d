import type { SaleWindow } from "#core/db/records/product";

/** When a promotion or a combo is sold, as somebody edits it. */
export interface ScheduleWindow {
  readonly validFrom: string;
  readonly validTo: string;
  readonly days: readonly number[];
  readonly hasHours: boolean;
  readonly from: string;
  readonly to: string;
}

export const defaultScheduleWindow: ScheduleWindow = {
  validFrom: "",
  validTo: "",
  days: [],
  hasHours: false,
  from: "17:00",
  to: "19:00",
};

/** No day chosen means every day, as all seven do. */
export function scheduleFromWindow(window: ScheduleWindow): SaleWindow {
  const { validFrom, validTo, hasHours, from, to } = window;
  const days = [...window.days].sort((a, b) => a - b);
  return {
    validFrom: validFrom || null,
    validTo: validTo || null,
    ...(days.length > 0 && days.length < 7 && { days }),
    ...(hasHours && { hours: { from, to } }),
  };
}

export const windowFromSchedule = (schedule: SaleWindow | undefined): ScheduleWindow =>
  schedule
    ? {
        ...defaultScheduleWindow,
        ...schedule.hours,
        validFrom: schedule.validFrom ?? "",
        validTo: schedule.validTo ?? "",
        days: schedule.days ?? [],
        hasHours: schedule.hours !== undefined,
      }
    : defaultScheduleWindow;

export const withToggledDay = (window: ScheduleWindow, day: number): ScheduleWindow => ({
  ...window,
  days: window.days.includes(day)
    ? window.days.filter((other) => other !== day)
    : [...window.days, day],
});
