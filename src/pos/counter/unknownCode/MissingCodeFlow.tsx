import { useEffect, useEffectEvent, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { LazyDialog } from "#app/widgets/LazyDialog";
import { LazyPart } from "#app/widgets/lazyPart";
import type { Product } from "#core/db/records/product";
import styles from "./MissingCodeFlow.module.css";

const missingCodeNoticeMs = 8000;

/** The till hardly ever needs it: its code comes in a quiet moment. */
const createFromCode = new LazyPart(async () => (await import("./CreateFromCode")).CreateFromCode);

interface MissingCodeFlowProps {
  /** What was read and named no product, the last one at the end. */
  missingCodes: readonly string[];
  onChange: (missingCodes: readonly string[]) => void;
  products: readonly Product[];
  onProduct: (product: Product) => Promise<void>;
}

/** Offers to create what the reader didn't find. The sale goes on meanwhile: nothing has to be answered. */
export function MissingCodeFlow(props: MissingCodeFlowProps) {
  const { missingCodes, onChange, products, onProduct } = props;
  const [codeToCreate, setCodeToCreate] = useState<string | null>(null);
  const isCreating = codeToCreate !== null;
  const dismissAll = useEffectEvent(() => onChange([]));

  // Each reading starts it anew: of two articles that nobody knows, the first mustn't leave unseen.
  useEffect(() => {
    if (missingCodes.length === 0 || isCreating) return;
    const timer = setTimeout(() => dismissAll(), missingCodeNoticeMs);
    return () => clearTimeout(timer);
  }, [missingCodes, isCreating]);

  return (
    <>
      {missingCodes.map((code) => (
        <div key={code} className={styles.notice}>
          <p role="status">
            El código <strong>{code}</strong> no existe
          </p>
          <ActionButton
            label="Crear producto"
            variant="secondary"
            onClick={() => {
              setCodeToCreate(code);
              onChange(missingCodes.filter((other) => other !== code));
            }}
          />
        </div>
      ))}
      <LazyDialog
        part={createFromCode}
        isOpen={isCreating}
        code={codeToCreate ?? ""}
        products={products}
        onProduct={onProduct}
        onClose={() => setCodeToCreate(null)}
      />
    </>
  );
}
