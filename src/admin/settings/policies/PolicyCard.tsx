/*
 * Frames one policy setting and shows its outcome: a badge in the header once saved, an error
 * below the content.
 */
import type { ReactNode } from "react";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import styles from "../BusinessSettingsScreen.module.css";

interface PolicyCardProps {
  title: string;
  isSaved: boolean;
  error: string | null;
  children: ReactNode;
}

/**
 * The status element stays in the page even when empty, because screen readers announce text that
 * appears inside an existing live region.
 */
export const PolicyCard = ({ title, isSaved, error, children }: PolicyCardProps) => (
  <SectionCard
    title={title}
    actions={
      <span role="status">{isSaved && <StatusBadge variant="success">Guardado</StatusBadge>}</span>
    }
  >
    <div className={styles.fields}>
      {children}
      {error && <Notice variant="danger">{error}</Notice>}
    </div>
  </SectionCard>
);
