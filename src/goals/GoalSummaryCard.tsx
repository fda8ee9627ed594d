/*
 * Names the active store and the supervisor who answers for it, both taken from the props; a null
 * supervisor reads "No asignado", so the row stays.
 */
import { SectionCard } from "#app/widgets/SectionCard";
import type { User } from "#core/db/records/user";
import styles from "./GoalSummaryCard.module.css";

interface GoalSummaryCardProps {
  storeName: string;
  supervisor: User | null;
}

export const GoalSummaryCard = ({ storeName, supervisor }: GoalSummaryCardProps) => (
  <SectionCard title="Resumen de Metas">
    <dl className={styles.facts}>
      <dt>Tienda Activa:</dt>
      <dd>{storeName}</dd>
      <dt>Supervisor Responsable:</dt>
      <dd>{supervisor?.name ?? "No asignado"}</dd>
    </dl>
  </SectionCard>
);
