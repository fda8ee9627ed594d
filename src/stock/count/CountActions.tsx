/*
 * Draws the two ways out of a running count, finishing it and starting it over, with the number of
 * products counted so far. Both buttons work on the inventory they are given: one runs its
 * finalize action, the other calls start on its count. Each has a confirmation dialog that opens
 * only under a condition, so a press may act at once. Phones get the same pieces in another
 * arrangement and with other labels.
 */
import { CheckCheck, RotateCcw } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { keepFieldsAbove } from "#app/widgets/fieldInSight";
import { useFormFactor } from "#app/widgets/formFactor";
import { Notice } from "#app/widgets/Notice";
import { StickyActionBar } from "#app/widgets/StickyActionBar";
import { useAction } from "#app/widgets/useAction";
import styles from "./CountActions.module.css";
import type { PhysicalInventory } from "./usePhysicalInventory";

/** Ends the count or starts it over. Always in reach: the list above may have thousands of products. */
export function CountActions({ inventory }: { inventory: PhysicalInventory }) {
  const { finalize, countedCount } = inventory;
  const { isRunning, error } = finalize;
  const isPhone = useFormFactor().formFactor === "PHONE";
  const labels = isPhone ? phoneLabels : tableLabels;

  // The error belongs to finalize, so both layouts place it right before the finish button.
  const failure = error && <Notice variant="danger">{error}</Notice>;
  const reset = <ResetButton label={labels.reset} inventory={inventory} />;
  const finish = (
    <FinishButton label={isRunning ? labels.finishing : labels.finish} inventory={inventory} />
  );
  // Compared with 0 rather than used as it is: React would print a bare 0 on the screen.
  const progress = countedCount > 0 && (
    <p role="status" className={styles.progress}>
      {countedText(countedCount)}. Queda guardado en este equipo hasta que finalices.
    </p>
  );

  // Only the failure and the finish button go into the sticky bar; progress and reset stay in the
  // flow of the page.
  if (isPhone) {
    return (
      <>
        {progress}
        {reset}
        <StickyActionBar>
          <div className={styles.finish}>
            {failure}
            {finish}
          </div>
        </StickyActionBar>
      </>
    );
  }
  return (
    <div ref={keepFieldsAbove} className={styles.bar}>
      {failure}
      <div className={styles.actions}>
        {progress}
        {reset}
        {finish}
      </div>
    </div>
  );
}

const tableLabels = {
  reset: "Restablecer Todo al Stock del Sistema",
  finish: "Finalizar y Aplicar Ajustes a Kardex",
  finishing: "Procesando Ajustes...",
};

/**
 * Needs the same keys as the table labels, since one variable holds either set.
 */
const phoneLabels = {
  reset: "Restablecer todo al stock del sistema",
  finish: "Finalizar y aplicar ajustes",
  finishing: "Procesando ajustes...",
};

/** No count goes on after its end. */
function FinishButton({ label, inventory }: { label: string; inventory: PhysicalInventory }) {
  // Finishing may take two runs. The first passes no argument; if leftOut is above 0, the dialog
  // tells how many products are uncounted, and confirming runs finalize again with true. The
  // dialog gets the rest of finalize unchanged, so it follows the same running state and error as
  // the button.
  const { finalize, leftOut, goOnCounting } = inventory;
  return (
    <>
      <ActionButton
        label={label}
        icon={CheckCheck}
        disabled={finalize.isRunning}
        onClick={() => finalize.run()}
      />
      {leftOut > 0 && (
        <ConfirmDialog
          title="¿Finalizar el conteo?"
          icon={CheckCheck}
          confirmLabel="Finalizar conteo"
          cancelLabel="Seguir contando"
          action={{ ...finalize, run: () => finalize.run(true) }}
          onClose={goOnCounting}
        >
          {leftOut === 1 ? "Queda 1 producto" : `Quedan ${leftOut} productos`} sin contar, con el
          stock del sistema. Un conteo finalizado no se reabre.
        </ConfirmDialog>
      )}
    </>
  );
}

const countedText = (count: number): string =>
  count === 1 ? "1 producto contado" : `${count} productos contados`;

/** Asks first when there is something to lose. */
function ResetButton({ label, inventory }: { label: string; inventory: PhysicalInventory }) {
  const { count, countedCount } = inventory;
  const [isAsking, setIsAsking] = useState(false);
  // The question closes only after start has returned; if start throws, it stays open. With
  // nothing counted the button runs this directly, and closing changes nothing.
  const reset = useAction(async () => {
    count.start();
    setIsAsking(false);
  });
  return (
    <>
      <ActionButton
        label={label}
        icon={RotateCcw}
        variant="secondary"
        onClick={() => (countedCount > 0 ? setIsAsking(true) : reset.run())}
      />
      {isAsking && (
        <ConfirmDialog
          title="¿Borrar lo contado?"
          icon={RotateCcw}
          confirmLabel="Borrar lo contado"
          isDanger
          action={reset}
          onClose={() => setIsAsking(false)}
        >
          {countedText(countedCount)}: todo vuelve al stock del sistema.
        </ConfirmDialog>
      )}
    </>
  );
}
