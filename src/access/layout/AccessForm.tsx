import type { FormEvent, ReactNode } from "react";
import styles from "./AccessForm.module.css";

interface AccessFormProps {
  onSubmit: () => void;
  children: ReactNode;
}

export function AccessForm({ onSubmit, children }: AccessFormProps) {
  function submit(event: FormEvent) {
    event.preventDefault();
    onSubmit();
  }
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      {children}
    </form>
  );
}
