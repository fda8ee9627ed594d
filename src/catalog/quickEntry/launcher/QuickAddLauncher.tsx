import { FileSpreadsheet } from "lucide-react";
import { isCameraScanAvailable } from "#app/scanner/CameraScanButton";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { useFormFactor } from "#app/widgets/formFactor";
import { useProductTemplate } from "../template/useProductTemplate";
import { BurstScan, type BurstScanProps } from "./BurstScan";

/** For screens with products: a phone scans new ones off the shelf, other devices get a workbook to fill in. */
export function QuickAddLauncher(props: BurstScanProps) {
  const { formFactor } = useFormFactor();
  const { storeId } = useSession();
  if (!storeId) return null;
  if (formFactor === "PHONE") return isCameraScanAvailable() && <BurstScan {...props} />;
  return <TemplateButton />;
}

function TemplateButton() {
  const download = useProductTemplate();
  return (
    <ActionButton
      label="Plantilla Excel"
      icon={FileSpreadsheet}
      variant="secondary"
      onClick={download}
    />
  );
}
