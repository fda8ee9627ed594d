import { FieldGrid } from "#app/widgets/Field";
import { SectionCard } from "#app/widgets/SectionCard";
import { DraftNumberField } from "./DraftNumberField";
import type { OrderEditing } from "./useOrderEditor";

/** What the suggestion reckons with. */
export function ReorderSettingsPanel({ editing }: { editing: OrderEditing }) {
  const { settings, changeSetting, isReadOnly } = editing;
  return (
    <SectionCard>
      <FieldGrid>
        <DraftNumberField
          label="Venta promedio de las últimas (semanas)"
          value={editing.weeks}
          disabled={isReadOnly}
          onChange={editing.setWeeks}
        />
        <DraftNumberField
          label="Días hasta que llega"
          value={settings.leadTimeDays}
          disabled={isReadOnly}
          onChange={(days) => changeSetting("leadTimeDays", days)}
        />
        <DraftNumberField
          label="Días de cobertura (hasta el próximo pedido)"
          value={settings.orderEveryDays}
          disabled={isReadOnly}
          onChange={(days) => changeSetting("orderEveryDays", days)}
        />
        <DraftNumberField
          label="Stock de seguridad (0 lo apaga)"
          value={settings.safetyFactor}
          disabled={isReadOnly}
          onChange={(factor) => changeSetting("safetyFactor", factor)}
        />
      </FieldGrid>
    </SectionCard>
  );
}
