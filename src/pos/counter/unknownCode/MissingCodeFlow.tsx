import { useEffect, useEffectEvent, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { LazyDialog } from "#app/widgets/LazyDialog";
import { LazyPart } from "#app/widgets/lazyPart";
import type { Product } from "#core/db/records/product";
import styles from "./MissingCodeFlow.module.css";

const missingCodeNoticeMs = 8000;

/** The till hardly ever needs it: its code comes in a quiet moment. */
const createFromCode = new LazyPart(async () => (await import("./CreateFromCode")).CreateFromCode);

/** A reading that named no product. The same code read again is another one. */
export interface MissingCode {
  readonly code: string;
}

interface MissingCodeFlowProps {
  missingCode: MissingCode | null;
  onDismiss: () => void;
  products: readonly Product[];
  onProduct: (product: Product) => Promise<void>;
}

/** Offers to create what the reader didn't find. The sale goes on meanwhile: nothing has to be answered. */
export function MissingCodeFlow(props: MissingCodeFlowProps) {
  const { missingCode, products, onProduct } = props;
  const [codeToCreate, setCodeToCreate] = useState<string | null>(null);
  const dismiss = useEffectEvent(props.onDismiss);

  useEffect(() => {
    if (!missingCode) return;
    const timer = setTimeout(() => dismiss(), missingCodeNoticeMs);
    return () => clearTimeout(timer);
  }, [missingCode]);

  return (
    <>
      {missingCode && (
        <div className={styles.notice}>
          <p role="status">
            El código <strong>{missingCode.code}</strong> no existe
          </p>
          <ActionButton
            label="Crear producto"
            variant="secondary"
            onClick={() => {
              setCodeToCreate(missingCode.code);
              props.onDismiss();
            }}
          />
        </div>
      )}
      <LazyDialog
        part={createFromCode}
        isOpen={codeToCreate !== null}
        code={codeToCreate ?? ""}
        products={products}
        onProduct={onProduct}
        onClose={() => setCodeToCreate(null)}
      />
    </>
  );
}
