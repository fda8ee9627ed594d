import { SuppliersScreen } from "#purchasing/suppliers/SuppliersScreen";
import type { ViewContext } from "./viewContext";

export const SuppliersView = ({ context }: { context: ViewContext }) => (
  <SuppliersScreen onBackToApps={context.onBackToApps} />
);
