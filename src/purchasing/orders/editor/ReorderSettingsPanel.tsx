import { FieldGrid } from "#app/widgets/Field";
import { SectionCard } from "#app/widgets/SectionCard";
import { DraftNumberField } from "./DraftNumberField";
import type { OrderEditing } from "./useOrderEditor";

/** What the suggestion reckons with. */
export function ReorderSettingsPanel({ editing }: { editing: OrderEditing }) {
  const { settings, changeSetting } = editing;
  return (
    <SectionCard>
      <FieldGrid>
        <DraftNumberField
          label="Venta promedio de las últimas (semanas)"
          value={editing.weeks}
          onChange={editing.setWeeks}
        />
        <DraftNumberField
          label="Días hasta que llega"
          value={settings.leadTimeDays}
          onChange={(days) => changeSetting("leadTimeDays", days)}
        />
        <DraftNumberField
          label="Días de cobertura (hasta el próximo pedido)"
          value={settings.orderEveryDays}
          onChange={(days) => changeSetting("orderEveryDays", days)}
        />
        <DraftNumberField
          label="Stock de seguridad (0 lo apaga)"
          value={settings.safetyFactor}
          onChange={(factor) => changeSetting("safetyFactor", factor)}
        />
      </FieldGrid>
    </SectionCard>
  );
}
