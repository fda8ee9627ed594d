import { FileSpreadsheet } from "lucide-react";
import { useEffect, useEffectEvent, useId, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { TabBar } from "#app/widgets/TabBar";
import { useAction } from "#app/widgets/useAction";
import type { Product } from "#core/db/records/product";
import { requireStoreId } from "#core/requireStoreId";
import { CatalogImport } from "./CatalogImport";
import { FileImport } from "./FileImport";
import { fatesOfRows } from "./importPreviewRules";
import styles from "./ProductImportDialog.module.css";
import { noProductRows } from "./productRowRules";
import { readProducts } from "./readProducts";
import { catalogTypeFor, importResultMessage } from "./seedCatalogRules";
import { useSeedCatalog } from "./useSeedCatalog";

interface ProductImportDialogProps {
  /** Those of the store. */
  products: readonly Product[];
  onClose: () => void;
  /** Gets what came of it, in a sentence. Also called when the dialog was closed meanwhile. */
  onImported: (result: string) => Promise<void>;
}

/** Many products at once, from somebody's own list or from the one that is ready for a line of business. */
export function ProductImportDialog(props: ProductImportDialogProps) {
  const { onClose, onImported } = props;
  const { store, storeId } = useSession();
  const [tab, setTab] = useState<"FILE" | "CATALOG">("FILE");
  const [fileName, setFileName] = useState("");
  const [rows, setRows] = useState(noProductRows);
  const [type, setType] = useState(() => catalogTypeFor(store?.businessType));
  const [result, setResult] = useState<string | null>(null);
  const seed = useSeedCatalog(type, storeId, tab === "CATALOG");
  const isFile = tab === "FILE";
  const listed = isFile ? rows.products : seed.products;
  const count = listed.length;
  const [existing] = useState(props.products); // what this import brings stays new until it closes
  const fates = useMemo(() => fatesOfRows(existing, listed), [existing, listed]);

  const read = useAction(async (file: File) => {
    save.clearError();
    setFileName(file.name);
    setRows(noProductRows);
    setRows(await readProducts(file));
  }, "Error al procesar el archivo seleccionado.");

  const save = useAction(
    async () => {
      read.clearError();
      const { inventory, productImport } = serviceRegistry;
      const counts = isFile
        ? await productImport.importRows(rows.products, store, storeId)
        : await inventory.bulkImportProducts(seed.products, requireStoreId(storeId));
      const message = importResultMessage(counts);
      await onImported(message);
      setResult(message);
    },
    isFile
      ? "Error inesperado al importar los productos."
      : "Error al importar los productos predeterminados.",
  );

  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!result) return;
    const timer = setTimeout(() => close(), 1200); // time to read it; it stays on the screen behind
    return () => clearTimeout(timer);
  }, [result]);

  const error = read.error ?? save.error;
  return (
    <ModalShell
      id={useId()}
      title="Centro de Importacion de Productos"
      icon={FileSpreadsheet}
      onClose={onClose}
      wide
      ignoresClicksBeside
      footer={
        <>
          <span className={styles.count}>
            {count}{" "}
            {isFile ? "productos cargados desde archivo" : "productos en catalogo seleccionado"}
          </span>
          <ActionButton label="Cancelar" variant="secondary" onClick={onClose} />
          <ActionButton
            label={saveLabel(save.isRunning, isFile, count)}
            disabled={count === 0 || result !== null}
            isBusy={save.isRunning}
            onClick={() => save.run()}
          />
        </>
      }
    >
      <div className={styles.content}>
        <p className={styles.store}>
          {workplaceDisplayName(store, "Carga masiva de inventario y catalogo")}
        </p>
        <TabBar
          tabs={[
            { id: "FILE", label: "Subir Archivo Excel / CSV" },
            { id: "CATALOG", label: "Catalogos Predeterminados por Giro" },
          ]}
          activeTab={tab}
          onTabChange={setTab}
        />
        {(error || result) && (
          <div className={styles.outcome}>
            <Notice variant={error ? "danger" : "success"}>{error ?? result}</Notice>
          </div>
        )}
        {isFile ? (
          <FileImport
            fileName={fileName}
            rows={rows}
            fates={fates}
            isReading={read.isRunning}
            onPick={(file) => {
              if (!save.isRunning) read.run(file);
            }}
          />
        ) : (
          <CatalogImport type={type} onChooseType={setType} seed={seed} fates={fates} />
        )}
      </div>
    </ModalShell>
  );
}

function saveLabel(isRunning: boolean, isFile: boolean, count: number): string {
  if (isRunning) return "Importando al Hub y Local...";
  return isFile ? `Importar ${count} Productos` : `Confirmar e Importar (${count}) Productos`;
}
