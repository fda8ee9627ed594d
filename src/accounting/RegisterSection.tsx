import { FileArchive, FileText, Sheet } from "lucide-react";
import type { ReactNode } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import styles from "./RegisterSection.module.css";
import type { AccountingDownloads } from "./useAccountingDownloads";

interface RegisterSectionProps {
  title: string;
  subtitle: string;
  register: "SALES" | "PURCHASES";
  textLabel: string;
  downloads: AccountingDownloads;
  children: ReactNode;
}

/** A register with what can be taken of it. */
export function RegisterSection(props: RegisterSectionProps) {
  const { title, subtitle, children, ...buttons } = props;
  return (
    <section className={styles.section}>
      <header className={styles.header}>
        <div>
          <h2>{title}</h2>
          <p>{subtitle}</p>
        </div>
        <RegisterDownloadButtons {...buttons} />
      </header>
      {children}
    </section>
  );
}

type RegisterDownloads = Pick<RegisterSectionProps, "register" | "textLabel" | "downloads">;

const RegisterDownloadButtons = ({ register, textLabel, downloads }: RegisterDownloads) => (
  <div className={styles.buttons}>
    <ActionButton
      label="ZIP para SIRE"
      icon={FileArchive}
      size="sm"
      isBusy={downloads.isBusy}
      onClick={() => downloads.download(`${register}_ZIP`)}
    />
    <ActionButton
      label={textLabel}
      icon={FileText}
      size="sm"
      variant="secondary"
      isBusy={downloads.isBusy}
      onClick={() => downloads.download(`${register}_TEXT`)}
    />
    <ActionButton
      label="Excel"
      icon={Sheet}
      size="sm"
      variant="secondary"
      isBusy={downloads.isBusy}
      onClick={() => downloads.download(`${register}_EXCEL`)}
    />
  </div>
);
