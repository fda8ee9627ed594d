import type { ReactNode, SubmitEvent } from "react";
import styles from "./AccessForm.module.css";

interface AccessFormProps {
  onSubmit: () => void;
  children: ReactNode;
}

export function AccessForm({ onSubmit, children }: AccessFormProps) {
  function submit(event: SubmitEvent<HTMLFormElement>) {
    event.preventDefault();
    onSubmit();
    // What must be put right can lie far above the button.
    const form = event.currentTarget;
    requestAnimationFrame(() => form.querySelector<HTMLElement>("[aria-invalid]")?.focus());
  }
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      {children}
    </form>
  );
}
