import { Armchair } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { SectionCard } from "#app/widgets/SectionCard";
import { TableSymbol } from "./floor/drawings/TableDrawing";
import { type FloorTemplate, floorTemplates, templateSummary } from "./floor/floorTemplateRules";
import styles from "./TemplateChooser.module.css";

interface TemplateChooserProps {
  /** Only an administrator makes the floor. */
  canConfigure: boolean;
  isBusy: boolean;
  onApply: (templateId: string) => void;
}

/** Stands where a store has no tables yet. */
export function TemplateChooser({ canConfigure, isBusy, onApply }: TemplateChooserProps) {
  if (!canConfigure) {
    return (
      <EmptyState
        icon={Armchair}
        title="El salón aún no tiene mesas"
        description="El administrador del negocio debe elegir una plantilla de salón para empezar."
      />
    );
  }
  return (
    <SectionCard
      title="Elige una plantilla para tu salón"
      subtitle="Crea las zonas y mesas de una vez. Después podrás ajustarlas con Editar salón."
    >
      <ul className={styles.templates}>
        {floorTemplates.map((template) => (
          <li key={template.id} className={styles.template}>
            <FirstTable template={template} />
            <div className={styles.texts}>
              <h3>{template.name}</h3>
              <p>{templateSummary(template)}</p>
              <p className={styles.areas}>{template.areas.map(({ name }) => name).join(", ")}</p>
            </div>
            <ActionButton
              label={`Usar ${template.name}`}
              variant="secondary"
              size="sm"
              disabled={isBusy}
              onClick={() => onApply(template.id)}
            />
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}

function FirstTable({ template }: { template: FloorTemplate }) {
  const table = template.areas[0]?.tables[0];
  return (
    <span className={styles.drawing}>
      {table && <TableSymbol table={{ ...table, number: 1 }} status="FREE" />}
    </span>
  );
}
