/*
 * Edits one line of a repair, either a new one or a correction, and hands the validated result to
 * its caller. The form state holds what was typed; picking from the catalogue or scanning a
 * barcode fills the same fields through one shared change function. The kind of line decides which
 * fields appear, whether the catalogue is offered and whether payment for an outside part is
 * asked. Saving validates first and then waits for the caller, who closes the dialog.
 */
import { Wrench } from "lucide-react";
import { useMemo, useState } from "react";
import { useKeyboardWedgeScanner } from "#app/scanner/useKeyboardWedgeScanner";
import { useSession } from "#app/session";
import { ChipField } from "#app/widgets/ChipField";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { MoneyField, NumberField, TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { Product } from "#core/db/records/product";
import type { ServiceLineKind, ServiceStatus } from "#core/db/records/serviceOrder";
import { generateUuid } from "#core/uuid";
import { type ServiceLineFields, serviceLineKindLabels } from "../lines/serviceLineRules";
import { PartPaidWithChooser } from "../outsideParts/PartPaidWithChooser";
import { defaultPartPaidWith } from "../outsideParts/partPurchaseRules";
import { type PartPaymentChoice, usePartPayment } from "../outsideParts/usePartPayment";
import { isServiceProduct, lineCatalogMatches } from "./catalogMatchRules";
import { LineCatalogPicker } from "./LineCatalogPicker";
import {
  emptyLineForm,
  type LineForm,
  lineFormFromProduct,
  reviewLineForm,
  validateLineForm,
} from "./lineFormRules";

interface ServiceLineEditorProps {
  products: readonly Product[];
  /** A line to correct; without one another line is added. */
  initial?: LineForm | undefined;
  /** What else the correction does. */
  notice?: string | undefined;
  /** Asks how a part from outside was paid: the order it is for, and whether this device has an open drawer. */
  part?: { readonly status: ServiceStatus; readonly hasOpenShift: boolean } | undefined;
  /** Closes the editor itself once the line is taken. */
  onSave: (line: ServiceLineFields, payment?: PartPaymentChoice) => void | Promise<void>;
  onClose: () => void;
}

/**
 * A review is stored as labour, so it is no kind of its own; the extra value exists only for the
 * chips.
 */
type LineChoice = ServiceLineKind | "REVIEW";

/**
 * Object.entries types its keys as plain strings, hence the cast back to the kind.
 */
const choices: readonly { value: LineChoice; label: string }[] = [
  ...Object.entries(serviceLineKindLabels).map(([kind, label]) => ({
    value: kind as ServiceLineKind,
    label,
  })),
  { value: "REVIEW", label: "Revisión" },
];

/** One line of what a repair costs. */
export function ServiceLineEditor(props: ServiceLineEditorProps) {
  const { products, initial, notice, part, onSave, onClose } = props;
  const { storeId } = useSession();
  // Read on the first render only: a later change of the prop doesn't replace what is being typed.
  const [form, setForm] = useState(initial ?? emptyLineForm());
  const [query, setQuery] = useState("");
  const { kind, isReview } = form;
  const chosen: LineChoice = isReview ? "REVIEW" : kind;
  const isLabour = kind === "LABOR";
  const hasOpenShift = part?.hasOpenShift ?? false;
  // Hooks must run on every render, so this one is called even when no payment is asked. The
  // fallback status and the closed drawer only fill its arguments then.
  const payment = usePartPayment({
    initial: defaultPartPaidWith(part?.status ?? "RECIBIDO", hasOpenShift),
    hasOpenShift,
    isAsked: part !== undefined,
  });
  // A correction never asks again how the part was paid, even if the line is an outside part.
  const asksPayment = part !== undefined && !initial && kind === "OUTSIDE_PART";

  // Undefined for a line without a product, or when the product isn't in the list. The quantity
  // field and the validation both depend on it.
  const unit = products.find(({ id }) => id === form.productId)?.unit;

  // A form that fails validation throws before onSave is reached. Each attempt makes a fresh id,
  // and the payment is passed only if its question was on screen.
  const save = useAction(async () => {
    const line = validateLineForm(form, generateUuid(), unit);
    await onSave(line, asksPayment ? payment.choice() : undefined);
  });

  const matches = useMemo(
    () => lineCatalogMatches(products, storeId, kind, query),
    [products, storeId, kind, query],
  );
  // Looks at all products of the store and not at the matches, or a search without results would
  // make the search field itself disappear.
  const hasServices = useMemo(
    () => products.some((product) => product.tenantId === storeId && isServiceProduct(product)),
    [products, storeId],
  );
  // Labour gets the list only if the store has services in its catalogue; a review, an outside
  // part and a customer's part never do.
  const isListed = kind === "PART" || kind === "PRODUCT" || (isLabour && !isReview && hasServices);
  useKeyboardWedgeScanner({
    enabled: isListed,
    // Searches with the scanned code directly, because the query state would change only on the
    // next render. The first match fills the line; an unknown code goes into the search field,
    // where the user sees that it found nothing.
    onScan(code) {
      const [product] = lineCatalogMatches(products, storeId, kind, code);
      if (product) change(lineFormFromProduct(form, product));
      else setQuery(code);
    },
  });

  // Merges into the current state, so fields that aren't named stay. An error about the earlier
  // input goes away with the first change.
  function change(changes: Partial<LineForm>) {
    setForm((current) => ({ ...current, ...changes }));
    save.clearError();
  }

  // Another kind starts from an empty form, so no product, price or cost of the old kind slips
  // into the new one. Only the quantity is carried over: 3 typed for a part stays 3 for an outside
  // part, while a review goes back to 1.
  function choose(choice: LineChoice) {
    if (choice === chosen) return; // keeps what was typed
    setQuery("");
    save.clearError();
    setForm(({ quantity }) =>
      choice === "REVIEW" ? reviewLineForm : { ...emptyLineForm(choice), quantity },
    );
  }

  // The kind can be chosen only for a new line; a correction keeps the one it has.
  return (
    <FormDialog
      title={initial ? "Corregir línea" : "Agregar línea"}
      icon={Wrench}
      submitLabel="Guardar línea"
      action={save}
      onClose={onClose}
    >
      {!initial && <ChipField label="Tipo" options={choices} value={chosen} onChange={choose} />}
      {isListed && (
        <LineCatalogPicker
          label={isLabour ? "Buscar en la lista de servicios" : "Buscar en el inventario"}
          matches={matches}
          query={query}
          onQueryChange={setQuery}
          chosenId={form.productId}
          onPick={(product) => change(lineFormFromProduct(form, product))}
          showsStock={!isLabour}
        />
      )}
      {isReview ? (
        <MoneyField
          label="Costo de revisión (S/) (si no se cobra revisión, no agregues esta línea)"
          placeholder="0.00"
          value={form.price}
          onChange={(price) => change({ price })}
        />
      ) : (
        <>
          <TextField
            label="Descripción (sale en la orden y el comprobante)"
            value={form.description}
            onChange={(description) => change({ description })}
          />
          <FieldGrid>
            <NumberField
              label="Cantidad"
              countedIn={unit}
              value={form.quantity}
              onChange={(quantity) => change({ quantity })}
            />
            {kind !== "CUSTOMER_PART" && (
              <MoneyField
                label="Precio unitario (S/)"
                placeholder="0.00"
                value={form.price}
                onChange={(price) => change({ price })}
              />
            )}
            {kind === "OUTSIDE_PART" && (
              <MoneyField
                label="Costo unitario (S/) (para ver la ganancia)"
                placeholder="0.00"
                value={form.cost}
                onChange={(cost) => change({ cost })}
              />
            )}
          </FieldGrid>
        </>
      )}
      {asksPayment && <PartPaidWithChooser payment={payment} />}
      {kind === "CUSTOMER_PART" && (
        <p>Lo trajo el cliente: queda en la orden, sin precio y fuera del comprobante.</p>
      )}
      {notice && <Notice>{notice}</Notice>}
    </FormDialog>
  );
}
