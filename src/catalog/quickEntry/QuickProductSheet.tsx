import { PackagePlus } from "lucide-react";
import { type FormEvent, useEffect, useId, useRef } from "react";
import { useKeyboardWedgeScanner } from "#app/scanner/useKeyboardWedgeScanner";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { useUnsavedDialog } from "#app/widgets/useUnsavedDialog";
import type { Product } from "#core/db/records/product";
import { withoutBlanks } from "../productCodeRules";
import { PackSuggestionCard } from "./PackSuggestionCard";
import { duplicateMessage } from "./productDuplicateRules";
import { QuickProductFields } from "./QuickProductFields";
import styles from "./QuickProductSheet.module.css";
import type { QuickProductDraft } from "./quickProductRules";
import { useQuickProductForm } from "./useQuickProductForm";

interface QuickProductSheetProps {
  /** The store's products, as the frame holds them. */
  products: readonly Product[];
  initialBarcode?: string | undefined;
  /** The next article is read by the camera, in a sheet of its own. */
  isBurst?: boolean | undefined;
  /** What is created here is sold at once, in a store that sells nothing without stock. */
  needsStock?: boolean | undefined;
  onClose: () => void;
  /** After each product that is stored. */
  onSaved: (product: Product) => Promise<void>;
  /** The work here is done. `goesOn`: somebody wants to scan the next one. */
  onFinished: (product: Product, goesOn: boolean) => void;
  /** Offered when the code or the name has a product already. A code that no product has yet comes with it. */
  onOpenExisting?: ((product: Product, newCode: string) => void) | undefined;
  /** Offered where the whole product form can take over what was typed. */
  onMoreDetails?: ((draft: QuickProductDraft) => void) | undefined;
}

/** Creates a product with the few fields that a shelf or a waiting customer leaves time for. */
export function QuickProductSheet(props: QuickProductSheetProps) {
  const { products, initialBarcode = "", isBurst = false, onOpenExisting, onMoreDetails } = props;
  const form = useQuickProductForm({
    products,
    initialBarcode,
    needsStock: props.needsStock ?? false,
    onSaved: props.onSaved,
  });
  const { draft, duplicate, suggestion, save, saved, refusals } = form;
  const id = useId();
  const formId = `${id}-form`;
  const page = useRef<HTMLFormElement>(null);
  const codeField = useRef<HTMLInputElement>(null);
  const nameField = useRef<HTMLInputElement>(null);
  const isBusy = save.isRunning || form.keepPhoto.isRunning; // a photo on its way belongs to the product
  const isBegun = draft.name !== "" || draft.imageUrl !== "";
  const { guard, question } = useUnsavedDialog(isBegun, props.onClose);
  const focusName = () => nameField.current?.focus();

  useKeyboardWedgeScanner({
    enabled: true,
    onScan(code) {
      form.setField("barcode", code);
      focusName();
    },
  });

  useEffect(() => {
    if (refusals > 0) page.current?.querySelector<HTMLElement>("[aria-invalid]")?.focus();
  }, [refusals]);

  function saveAndGoOn(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    save.run(!isBurst, (product) => {
      if (isBurst) props.onFinished(product, true);
      else codeField.current?.focus();
    });
  }

  const mainLabel = isBurst ? "Guardar y escanear otro" : "Guardar y otro";
  return (
    <ModalShell
      id={id}
      title={isBurst ? "Producto nuevo" : "Agregar rápido"}
      icon={PackagePlus}
      onClose={props.onClose}
      {...guard}
      isBusy={save.isRunning}
      footer={
        <>
          {form.saveError && <Notice variant="danger">{form.saveError}</Notice>}
          {onMoreDetails && (
            <ActionButton
              label="Más detalles"
              variant="secondary"
              onClick={() => onMoreDetails(draft)}
              isBusy={isBusy}
            />
          )}
          <ActionButton
            label="Guardar"
            variant="secondary"
            onClick={() => save.run(false, (product) => props.onFinished(product, false))}
            isBusy={isBusy}
          />
          <SubmitButton
            label={save.isRunning ? "Guardando..." : mainLabel}
            form={formId}
            isBusy={isBusy}
          />
        </>
      }
    >
      <form ref={page} id={formId} className={styles.form} onSubmit={saveAndGoOn} noValidate>
        {!isBurst && saved[0] && (
          <Notice variant="success">
            Guardado: {saved[0].name} ({saved.length} en esta tanda)
          </Notice>
        )}
        {duplicate && (
          <Notice
            variant="danger"
            action={
              onOpenExisting && (
                <ActionButton
                  label="Abrir producto"
                  variant="secondary"
                  onClick={() =>
                    onOpenExisting(
                      duplicate.product,
                      duplicate.kind === "NAME" ? withoutBlanks(draft.barcode) : "",
                    )
                  }
                  isBusy={save.isRunning}
                />
              )
            }
          >
            {duplicateMessage(duplicate)}
          </Notice>
        )}
        {suggestion && (
          <PackSuggestionCard
            item={suggestion}
            onUse={() => {
              form.applySuggestion(suggestion);
              focusName();
            }}
            onDismiss={form.dismissSuggestion}
          />
        )}
        <QuickProductFields
          form={form}
          products={products}
          startsAtName={initialBarcode !== ""}
          codeField={codeField}
          nameField={nameField}
        />
      </form>
      {question}
    </ModalShell>
  );
}
