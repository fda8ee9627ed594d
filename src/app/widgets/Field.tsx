import { CircleAlert } from "lucide-react";
import { type ReactNode, useId } from "react";
import { classNames } from "./classNames";
import styles from "./Field.module.css";

/** What every form field says about itself. */
export interface FieldTexts {
  label: string;
  /** For a field in a table whose column already names it: the label is only read out. */
  isLabelHidden?: boolean | undefined;
  /** Marks the few fields that may stay empty. */
  isOptional?: boolean | undefined;
  /** Help that stays below the field. */
  hint?: ReactNode;
  /** What is wrong and how to put it right; takes the place of the hint. */
  error?: string | null | undefined;
}

interface ControlWiring {
  id: string;
  "aria-describedby": string | undefined;
  "aria-invalid": true | undefined;
}

interface FieldProps extends FieldTexts {
  /** Gets what ties the control to its label, hint and error. */
  children: (wiring: ControlWiring) => ReactNode;
}

export function Field({ label, isLabelHidden, isOptional, hint, error, children }: FieldProps) {
  const id = useId();
  const noteId = `${id}-note`;
  return (
    <div className={styles.field}>
      <label htmlFor={id} className={classNames(styles.label, isLabelHidden && "visually-hidden")}>
        {label}
        {isOptional && <span className={styles.optional}> (opcional)</span>}
      </label>
      {children({
        id,
        "aria-describedby": error || hint ? noteId : undefined,
        "aria-invalid": error ? true : undefined,
      })}
      <FieldNote id={noteId} hint={hint} error={error} />
    </div>
  );
}

export function FieldNote({
  id,
  hint,
  error,
}: Pick<FieldTexts, "hint" | "error"> & { id?: string }) {
  if (error) {
    return (
      <p id={id} role="alert" className={styles.error}>
        <CircleAlert size={16} />
        {error}
      </p>
    );
  }
  return hint ? (
    <p id={id} className={styles.hint}>
      {hint}
    </p>
  ) : null;
}

/** Fields side by side where there is room for two, else one below the other. */
export function FieldGrid({ children }: { children: ReactNode }) {
  return <div className={styles.grid}>{children}</div>;
}

/** Names a part of a form that is more than one field, with what can be done to it at its right. */
export const FieldHeading = ({ title, children }: { title: string; children?: ReactNode }) => (
  <div className={styles.heading}>
    <h3 className={styles.label}>{title}</h3>
    {children}
  </div>
);
