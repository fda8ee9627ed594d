import { X } from "lucide-react";
import { useState } from "react";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import type { Instant } from "#core/calendar";
import type { Tenant } from "#core/db/records/tenant";
import { igvEndingWarning, igvEndingWarningText } from "./igvScheduleRules";

interface IgvEndingBannerProps {
  tenant: Pick<Tenant, "igvSchedule"> | null | undefined;
  now?: Instant | undefined;
}

/** Says that a special IGV rate runs out soon. Closed, it stays away until the application is opened again. */
export function IgvEndingBanner({ tenant, now = Date.now() }: IgvEndingBannerProps) {
  const [isClosed, setIsClosed] = useState(false);
  const warning = igvEndingWarning(tenant?.igvSchedule, now);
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
