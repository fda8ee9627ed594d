import { SalesGoalsScreen } from "#goals/SalesGoalsScreen";
import type { ViewContext } from "./viewContext";

export const SalesGoalsView = ({ context }: { context: ViewContext }) => (
  <SalesGoalsScreen seesStock={context.canOpen("INVENTORY")} onBackToApps={context.onBackToApps} />
);
