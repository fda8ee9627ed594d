/*
 * Wraps the download of accounting files in one action and reports the result as a toast. A
 * successful run shows the text that downloadFromPeriod returns, if there is one, and a failed run
 * shows an error. Both go through one ref to the last toast.
 */
import { useRef } from "react";
import { errorMessage } from "#app/widgets/errorMessage";
import { dismissToast, showToast, type ToastKind } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { type AccountingDownload, downloadFromPeriod } from "./accountingDownloads";
import type { AccountingPeriod } from "./accountingPeriodRules";

/** Takes files from the month that is shown, and says for a moment what came of it. */
export function useAccountingDownloads(period: AccountingPeriod | null) {
  const lastToast = useRef(0);

  function say(text: string, kind: ToastKind) {
    // The previous message goes first, so that quick downloads don't pile up toasts.
    dismissToast(lastToast.current);
    lastToast.current = showToast(text, kind, 4000);
  }

  const downloading = useAction(async (kind: AccountingDownload) => {
    if (!period) return;
    try {
      const text = await downloadFromPeriod(kind, period);
      if (text) say(text, "SUCCESS");
    } catch (cause) {
      // Fallback wording, passed to errorMessage together with the cause.
      const general = kind.endsWith("EXCEL")
        ? "No se pudo generar el Excel"
        : "No se pudo generar el archivo";
      say(errorMessage(cause, general), "ERROR");
    }
  });

  return {
    download: (kind: AccountingDownload) => void downloading.run(kind),
    isBusy: downloading.isRunning,
  };
}

export type AccountingDownloads = ReturnType<typeof useAccountingDownloads>;
