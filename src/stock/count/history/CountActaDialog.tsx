/*
 * Shows one count as a formal record in a dialog that can also be printed. The dialog follows the
 * stored count through a live query and hands its lines to a part that picks a list on phones and
 * a table elsewhere. Long lists are drawn in portions on screen, whereas paper needs every line,
 * so the browser's print events switch the component to the full table just before printing and
 * back afterwards. Uncounted products show a dash in place of a counted quantity and difference in
 * both layouts.
 */
import { Printer } from "lucide-react";
import { useEffect, useId, useState } from "react";
import { flushSync } from "react-dom";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { DataTable, tableStyles } from "#app/widgets/DataTable";
import { useFormFactor } from "#app/widgets/formFactor";
import { ModalShell } from "#app/widgets/ModalShell";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { useLongList } from "#app/widgets/useLongList";
import { displayDateTime } from "#core/calendar";
import type { PhysicalInventoryItem, PhysicalInventorySession } from "#core/db/records/stock";
import { countScopeTitle } from "../countScopeRules";
import {
  auditorText,
  countedReasonText,
  plainQuantity,
  signedQuantity,
  signedSoles,
} from "../countTextRules";
import styles from "./CountActaDialog.module.css";
import { impactTone } from "./impactTone";

interface CountActaDialogProps {
  countId: string;
  onClose: () => void;
}

/** The formal record of a count, on screen and on A4. */
export function CountActaDialog({ countId, onClose }: CountActaDialogProps) {
  const id = useId();
  // The query depends on the id, so a dialog given another count follows that one. Until it yields
  // a count nothing is rendered, not even the frame of the dialog.
  const count = useLiveQuery(() => serviceRegistry.counts.getCount(countId), [countId]);
  if (!count) return null;
  // Only the heading uses this number, as in "3 de 40". The table below it still lists all the
  // lines, including those without a difference.
  const adjustedCount = count.items.filter(({ difference }) => difference !== 0).length;
  return (
    <ModalShell
      id={id}
      title={`Acta de Conformidad: ${count.sessionNumber}`}
      closeLabel="Cerrar acta"
      wide
      onClose={onClose}
      footer={
        <>
          <ActionButton
            label="Imprimir Acta"
            icon={Printer}
            variant="secondary"
            onClick={() => window.print()}
          />
          <ActionButton label="Entendido" onClick={onClose} />
        </>
      }
    >
      <div className={styles.acta}>
        <p className={styles.subtitle}>Documento de Auditoría y Ajuste de Kardex</p>
        <Facts count={count} />
        <h3>
          Detalle de Productos Ajustados ({adjustedCount} de {count.items.length})
        </h3>
        <ActaItems items={count.items} />
        <p className={styles.total}>
          IMPACTO FINANCIERO TOTAL CONSOLIDADO:
          <strong className={impactTone(count.totalDiscrepancyCost)}>
            {signedSoles(count.totalDiscrepancyCost)}
          </strong>
        </p>
      </div>
    </ModalShell>
  );
}

function Facts({ count }: { count: PhysicalInventorySession }) {
  // Each key is at once the visible label, the React key and, by insertion order, the place in the
  // list. Two facts with the same label would therefore overwrite each other.
  const facts = {
    Establecimiento: count.storeName,
    "Auditor Responsable": auditorText(count),
    "Fecha de Finalización": displayDateTime(count.completedAt),
    Alcance: countScopeTitle(count.scope),
    "Estado Legal": `${count.status} (Kardex Actualizado)`,
  };
  return (
    <dl className={styles.facts}>
      {Object.entries(facts).map(([name, value]) => (
        <div key={name}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/** On paper always a table, and all of it. */
function ActaItems({ items }: { items: readonly PhysicalInventoryItem[] }) {
  // Both hooks run before the layout is chosen, as React needs the same hooks in the same order on
  // each render.
  const isPrinting = useIsPrinting();
  const isPhone = useFormFactor().formFactor === "PHONE";
  // Printing outranks the form factor: a phone swaps its list for the table while the print lasts.
  // Elsewhere the table stays mounted and just changes from the visible portion to all lines.
  return isPhone && !isPrinting ? (
    <ActaItemList items={items} />
  ) : (
    <ActaItemTable items={items} isWhole={isPrinting} />
  );
}

/** The page is about to be printed: whatever it still lacks is drawn at once. */
function useIsPrinting(): boolean {
  const [isPrinting, setIsPrinting] = useState(false);
  useEffect(() => {
    const over = new AbortController();
    // The browser captures the page once the beforeprint handlers have returned. An ordinary state
    // update could be rendered after that and leave the paper with a partial list, so flushSync
    // forces the new DOM into place before the handler ends.
    const set = (value: boolean) => () => flushSync(() => setIsPrinting(value));
    // The controller itself serves as the options object, since its signal property is the one
    // addEventListener looks for. A single abort on unmount then removes both listeners.
    window.addEventListener("beforeprint", set(true), over);
    window.addEventListener("afterprint", set(false), over);
    return () => over.abort();
  }, []);
  return isPrinting;
}

interface ActaItemTableProps {
  items: readonly PhysicalInventoryItem[];
  isWhole: boolean;
}

function ActaItemTable({ items, isWhole }: ActaItemTableProps) {
  // The long list is set up even when everything is printed, because a hook can't be skipped. Its
  // end marker sits inside the table body, where only rows are valid, hence the "tr". When the
  // table is whole, neither the visible portion nor the marker is used.
  const { visibleItems, end } = useLongList(items, "", "tr");
  return (
    <DataTable label="Productos ajustados">
      <thead>
        <tr>
          <th scope="col">Producto</th>
          {["Sistema", "Físico", "Diferencia", "Impacto"].map((title) => (
            <th key={title} scope="col" className={tableStyles.numericCell}>
              {title}
            </th>
          ))}
          <th scope="col">Motivo</th>
        </tr>
      </thead>
      <tbody>
        {(isWhole ? items : visibleItems).map((item) => (
          <tr key={item.productId}>
            <td>{item.productName}</td>
            <td className={tableStyles.numericCell}>{plainQuantity(item.systemStock)}</td>
            <td className={tableStyles.numericCell}>
              {item.isUncounted ? "-" : plainQuantity(item.physicalCount)}
            </td>
            <td className={tableStyles.numericCell}>
              <Difference item={item} />
            </td>
            <td className={tableStyles.numericCell}>
              {item.discrepancyCost === 0 ? "-" : signedSoles(item.discrepancyCost)}
            </td>
            <td>{countedReasonText(item)}</td>
          </tr>
        ))}
        {!isWhole && end}
      </tbody>
    </DataTable>
  );
}

function ActaItemList({ items }: { items: readonly PhysicalInventoryItem[] }) {
  // This layout needs no whole mode, as it is never the one chosen while printing. The end marker
  // follows the rows that are visible so far.
  const { visibleItems, end } = useLongList(items, "");
  return (
    <PhoneListGroup label="Productos ajustados">
      {visibleItems.map((item) => (
        <PhoneListRow
          key={item.productId}
          title={item.productName}
          subtitle={`Sistema ${plainQuantity(item.systemStock)} · Físico ${item.isUncounted ? "-" : plainQuantity(item.physicalCount)}`}
          more={
            <>
              {countedReasonText(item)}
              {item.discrepancyCost !== 0 && <span>{signedSoles(item.discrepancyCost)}</span>}
            </>
          }
          trailing={<Difference item={item} />}
        />
      ))}
      {end}
    </PhoneListGroup>
  );
}

/**
 * Being uncounted is checked before the number, so such a product gets a dash whatever its stored
 * difference is. A counted product with difference 0 gets its own style for an exact match instead
 * of the neutral tone.
 */
const Difference = ({ item: { difference, isUncounted } }: { item: PhysicalInventoryItem }) =>
  isUncounted ? (
    "-"
  ) : (
    <span className={difference === 0 ? styles.exact : impactTone(difference)}>
      {signedQuantity(difference)}
    </span>
  );
