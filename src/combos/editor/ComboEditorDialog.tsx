/*
 * Shows the form that makes or changes a combo, with its pricing beside it. The fields write into
 * one form state; saving validates it and then either stores a new combo or lays the changed
 * fields over the record as it is at that moment. The form as it was opened is kept for that
 * comparison. While assembled packs stand, components and type are locked here, matching what the
 * service refuses.
 */
import { PackagePlus } from "lucide-react";
import { useMemo, useState } from "react";
import { useKeyboardWedgeScanner } from "#app/scanner/useKeyboardWedgeScanner";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { SwitchField } from "#app/widgets/CheckboxField";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { FieldGrid } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { CodeField } from "#catalog/productForm/CodeField";
import { parseAmountInput } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import { hasAssembledPacks } from "#stock/comboStockRules";
import type { ComboInput } from "../comboService";
import styles from "./ComboEditorDialog.module.css";
import { ComboPricingPanel } from "./ComboPricingPanel";
import { ComboSlotPicker } from "./ComboSlotPicker";
import {
  type ComboForm,
  comboFormFromProduct,
  filledSlots,
  validateComboDraft,
  withFormChanges,
} from "./comboFormRules";

interface ComboEditorDialogProps {
  /** What the form holds when it opens. */
  opened: ComboForm;
  /**
   * Used to find the components, the stored combo and, in the validation, conflicts with the rest
   * of the catalogue.
   */
  products: readonly Product[];
  /**
   * Awaited before the dialog closes; if it fails, the dialog stays open.
   */
  onSaved: () => Promise<void>;
  onClose: () => void;
}

/**
 * Applied to typed and scanned codes alike, as a scanner isn't held back by a field's own limit.
 */
const longestBarcode = 32;
/**
 * How many problems are listed at once; one fewer when an error from saving is shown too.
 */
const shownProblems = 3;

/** Makes a combo or changes one. It is filled when it opens, and saves only what was changed. */
export function ComboEditorDialog({ opened, products, onSaved, onClose }: ComboEditorDialogProps) {
  const { storeId, user } = useSession();
  // Takes the opening value once. If the prop changed later, the fields would stay while the
  // comparisons below used the new one.
  const [form, setForm] = useState(opened);
  // Problems stay hidden until the first try to save; from then on they follow the form with each
  // change.
  const [wasTried, setWasTried] = useState(false);
  // True while the slot picker is choosing a product, when a scan must not end up in the combo's
  // barcode.
  const [isChoosing, setIsChoosing] = useState(false);
  const productsById = useMemo(
    () => new Map(products.map((product) => [product.id, product])),
    [products],
  );
  const { productId } = form;
  // Comes from the list given to the dialog and may be older than the database; it decides what is
  // shown, while saving reads the record again.
  const stored = productId ? productsById.get(productId) : undefined;
  const isLocked = stored !== undefined && hasAssembledPacks(stored);
  const problems = wasTried ? validateComboDraft(form, products, storeId) : [];

  const save = useAction(async () => {
    setWasTried(true);
    // Validated again here, because the list above is still empty on the first try: the flag just
    // set takes effect with the next render.
    if (validateComboDraft(form, products, storeId).length > 0) return;
    const { combos } = serviceRegistry;
    const input = { tenantId: storeId, actorId: user.id };
    if (productId) {
      // What the user changed between opening and saving is laid over the current record, so a
      // price set meanwhile on another device survives when just the name was edited here.
      await combos.editCombo(storeId, productId, (current) => ({
        ...input,
        ...definitionOf(withFormChanges(opened, form, comboFormFromProduct(current))),
        // Set elsewhere, and sent along: a new price must not make a pack for Fridays sell all week.
        ...(current.combo.days && { days: current.combo.days }),
        ...(current.combo.hours && { hours: current.combo.hours }),
      }));
    } else {
      // Nothing is stored yet, so there is nothing to merge and the form goes in as it is.
      await combos.saveCombo({ ...input, ...definitionOf(form) });
    }
    await onSaved();
    onClose();
  }, "No se pudo guardar el combo");

  // Builds on the latest state, so two changes in a row don't lose each other, and drops the error
  // of the last try, which no longer fits the form.
  function change(changes: Partial<ComboForm>) {
    setForm((current) => ({ ...current, ...changes }));
    save.clearError();
  }
  const setBarcode = (code: string) => change({ barcode: code.slice(0, longestBarcode) });
  // A scan replaces the barcode whichever field has the focus.
  useKeyboardWedgeScanner({ enabled: !isChoosing, onScan: setBarcode });

  // The form counts as begun once its object differs from the opened one. Each change makes a new
  // object, so a letter typed and deleted again still counts.
  return (
    <FormDialog
      title={productId ? "Editar combo" : "Nuevo combo"}
      icon={PackagePlus}
      submitLabel={save.isRunning ? "Guardando..." : "Guardar combo"}
      isBegun={form !== opened}
      action={save}
      onClose={onClose}
      wide
      otherActions={
        problems.length > 0 && (
          <Notice variant="danger">
            {problems.slice(0, save.error ? shownProblems - 1 : shownProblems).map((problem) => (
              <p key={problem}>{problem}</p>
            ))}
          </Notice>
        )
      }
    >
      <div className={styles.columns}>
        <div className={styles.main}>
          {isLocked ? (
            <Notice>
              {`Este combo tiene ${stored.currentStock} paquetes armados; sus productos no se pueden cambiar.`}
            </Notice>
          ) : (
            <ComboSlotPicker
              form={form}
              productsById={productsById}
              onChange={(slots) => change({ slots })}
              onChoosing={setIsChoosing}
            />
          )}
          <TextField
            label="Nombre"
            maxLength={80}
            placeholder="Ej. Pack ahorro de 2 productos"
            value={form.name}
            onChange={(name) => change({ name })}
          />
          <div className={styles.codes}>
            <TextField
              label="SKU"
              maxLength={24}
              placeholder="CMB-001"
              autoCapitalize="characters"
              value={form.sku}
              onChange={(sku) => change({ sku: sku.toUpperCase() })}
            />
            <CodeField
              label="Codigo de barras (opcional)"
              placeholder="Escanea o escribe el codigo"
              value={form.barcode}
              onChange={setBarcode}
            />
          </div>
          <ChoiceField
            label="Tipo"
            options={comboTypes}
            value={form.type}
            onChange={(type) => change({ type })}
            disabled={isLocked}
            layout="columns"
          />
          {isLocked && <p>Desarma los paquetes para cambiar el tipo o los productos.</p>}
          <FieldGrid>
            <TextField
              label="Desde"
              type="date"
              value={form.validFrom ?? ""}
              onChange={(day) => change({ validFrom: day || null })}
            />
            <TextField
              label="Hasta"
              type="date"
              value={form.validTo ?? ""}
              onChange={(day) => change({ validTo: day || null })}
            />
          </FieldGrid>
          <SwitchField
            label={form.isActive ? "Activo" : "Pausado"}
            checked={form.isActive}
            onChange={(isActive) => change({ isActive })}
          />
        </div>
        <ComboPricingPanel
          form={form}
          productsById={productsById}
          stored={stored}
          onPriceChange={(promoPrice) => change({ promoPrice })}
        />
      </div>
    </FormDialog>
  );
}

/**
 * The type decides which stock a sale lowers, the components or the finished pack, and only
 * "ARMADO" can be assembled or taken apart.
 */
const comboTypes = [
  {
    value: "VIRTUAL",
    label: "Virtual",
    detail:
      "No aparta productos. Al vender descuenta cada componente; si uno se agota, el combo se agota.",
  },
  {
    value: "ARMADO",
    label: "Armado",
    detail:
      "Paquete fisico. Al armarlo salen los componentes del inventario; al vender sale el paquete.",
  },
] as const;

/**
 * Turns the texts of the form into what the service stores: empty slots are dropped, a blank
 * barcode becomes null and the price is parsed. The form has no days, hours, picture or dish flag;
 * editing adds days and hours from the stored combo, and the service keeps the other two when they
 * are left out.
 */
const definitionOf = (form: ComboForm): Omit<ComboInput, "tenantId" | "actorId"> => ({
  productId: form.productId,
  name: form.name,
  sku: form.sku,
  barcode: form.barcode.trim() || null,
  type: form.type,
  components: filledSlots(form),
  promoPrice: parseAmountInput(form.promoPrice),
  validFrom: form.validFrom,
  validTo: form.validTo,
  isActive: form.isActive,
});
