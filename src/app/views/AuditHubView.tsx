import { AuditHubScreen } from "#cash/audit/hub/AuditHubScreen";
import type { ViewContext } from "./viewContext";

export const AuditHubView = ({ context }: { context: ViewContext }) => (
  <AuditHubScreen onClose={context.onBackToApps} />
);
