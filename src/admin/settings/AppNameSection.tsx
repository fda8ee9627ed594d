/*
 * Two text fields for the names shown in the app, one for the business and one for the store or
 * branch. Both read the shared settings form and hand each edit to `change` as an object with just
 * that field; saving is left to the screen around them.
 */
import { FieldGrid } from "#app/widgets/Field";
import { SectionCard } from "#app/widgets/SectionCard";
import { TextField } from "#app/widgets/TextField";
import type { BusinessSettingsForm } from "./useBusinessSettingsForm";

export const AppNameSection = ({ form: { values, change } }: { form: BusinessSettingsForm }) => (
  <SectionCard
    title="Nombre en la app"
    subtitle="Solo se ve en pantalla. No cambia tickets, facturas ni datos de SUNAT"
  >
    <FieldGrid>
      <TextField
        label="Nombre del negocio en la app"
        placeholder="ej: Panadería Santa Rosa"
        value={values.appName}
        onChange={(appName) => change({ appName })}
      />
      <TextField
        label="Nombre de la tienda / sucursal"
        placeholder="ej: Panadería Santa Rosa Miraflores"
        value={values.storeName}
        onChange={(storeName) => change({ storeName })}
      />
    </FieldGrid>
  </SectionCard>
);
