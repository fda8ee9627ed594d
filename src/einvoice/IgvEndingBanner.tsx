import { X } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import type { Instant } from "#core/calendar";
import { igvEndingWarning, igvEndingWarningText } from "./igvScheduleRules";

/** Says that a special IGV rate runs out soon. Closed, it stays away until the application is opened again. */
export function IgvEndingBanner({ now = Date.now() }: { now?: Instant }) {
  const { store } = useSession();
  const [isClosed, setIsClosed] = useState(false);
  const warning = igvEndingWarning(store?.igvSchedule, now);
  if (!warning || isClosed) return null;
  return (
    <Notice
      variant="warning"
      action={<IconButton icon={X} label="Cerrar aviso de IGV" onClick={() => setIsClosed(true)} />}
    >
      {igvEndingWarningText(warning)}
    </Notice>
  );
}
