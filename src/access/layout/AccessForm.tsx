import type { ReactNode, SubmitEvent } from "react";
import styles from "./AccessForm.module.css";

interface AccessFormProps {
  /** Given what the fields with a name hold. */
  onSubmit: (values: FormData) => void;
  children: ReactNode;
}

export function AccessForm({ onSubmit, children }: AccessFormProps) {
  function submit(event: SubmitEvent<HTMLFormElement>) {
    event.preventDefault();
    const form = event.currentTarget;
    onSubmit(new FormData(form));
    // What must be put right can lie far above the button.
    requestAnimationFrame(() => form.querySelector<HTMLElement>("[aria-invalid]")?.focus());
  }
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      {children}
    </form>
  );
}
