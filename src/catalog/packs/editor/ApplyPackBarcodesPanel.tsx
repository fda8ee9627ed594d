/*
 * Lets the user pick a business and, after a second click to confirm, sends it the pack's verified
 * codes through the catalog pack service. The panel moves between an offer and a question through
 * isAsking, and a run ends either with a message in result or with an error held by the action.
 * Asking again clears both. With no business to choose from, nothing is shown.
 */
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { SelectField } from "#app/widgets/SelectField";
import { useAction } from "#app/widgets/useAction";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import styles from "./CatalogPackEditor.module.css";

interface ApplyPackBarcodesPanelProps {
  businesses: readonly Tenant[];
  pack: string;
  /** How many items of the whole pack have a checked code. */
  verifiedCount: number;
}

/** Gives a business's products the codes that the platform has checked. */
export function ApplyPackBarcodesPanel(props: ApplyPackBarcodesPanelProps) {
  const { businesses, pack, verifiedCount } = props;
  const [chosenId, setChosenId] = useState<TenantId>("");
  const [isAsking, setIsAsking] = useState(false);
  const [result, setResult] = useState<string | null>(null);
  // A chosen id that isn't in the list falls back to the first business, so the select, the
  // question and the call all work on the same one. With an empty list this is undefined.
  const business = businesses.find(({ id }) => id === chosenId) ?? businesses[0];
  const apply = useAction(async () => {
    if (!business) return;
    try {
      const changed = await serviceRegistry.catalogPack.applyVerifiedBarcodes(business.id, pack);
      setResult(
        changed === 0
          ? "No habia productos con codigo vacio o inventado que coincidan con el catalogo."
          : `${changed} productos de ${business.tradeName || "el negocio"} recibieron su codigo real. Las cajas lo veran al sincronizar.`,
      );
    } finally {
      // Runs after success and failure alike, so another run has to pass through the question
      // again. The failure still reaches the action, since nothing catches it here.
      setIsAsking(false);
    }
  }, "No se pudo aplicar en la nube.");
  // Comes after the hooks because React needs them called in the same order on each render.
  if (!business) return null;

  return (
    <SectionCard>
      <div className={styles.apply}>
        <p>
          <strong>{`Pasar los ${verifiedCount} codigos verificados a un negocio.`}</strong> Solo
          cambia productos con codigo vacio o inventado y con el mismo nombre; los codigos reales no
          se tocan.
        </p>
        <SelectField
          label="Negocio que recibe los codigos"
          isLabelHidden
          options={businesses.map(({ id, tradeName, businessName }) => ({
            value: id,
            label: tradeName || businessName,
          }))}
          value={business.id}
          onChange={(id) => {
            setChosenId(id);
            // An open question names the former business, so the user has to be asked anew for
            // this one.
            setIsAsking(false);
          }}
        />
        {isAsking ? (
          <>
            <ActionButton
              label={
                apply.isRunning
                  ? "Aplicando..."
                  : `Si, aplicar a ${business.tradeName || "este negocio"}`
              }
              isBusy={apply.isRunning}
              onClick={() => void apply.run()}
            />
            <ActionButton
              label="Cancelar"
              variant="secondary"
              isBusy={apply.isRunning}
              onClick={() => setIsAsking(false)}
            />
          </>
        ) : (
          <ActionButton
            label="Aplicar codigos"
            variant="secondary"
            disabled={verifiedCount === 0}
            onClick={() => {
              // Both outcomes of the last run are cleared before asking, so an old success can't
              // stand beside a new error.
              setResult(null);
              apply.clearError();
              setIsAsking(true);
            }}
          />
        )}
      </div>
      {apply.error && <Notice variant="danger">{apply.error}</Notice>}
      {result && <Notice variant="success">{result}</Notice>}
    </SectionCard>
  );
}
