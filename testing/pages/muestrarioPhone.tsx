import { SearchX, Store } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { PageHeader } from "#app/widgets/PageHeader";
import { PhoneEmptyState } from "#app/widgets/PhoneEmptyState";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { SectionCard } from "#app/widgets/SectionCard";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { StickyActionBar } from "#app/widgets/StickyActionBar";
import styles from "./muestrario.module.css";

const clients = [
  { name: "Comercial Andina SAC", id: "20512345678", owes: "S/ 318.60" },
  { name: "María Flores", id: "45871236", owes: "S/ 6.50" },
  { name: "Panadería y Pastelería Los Tres Hermanos E.I.R.L.", id: "20601234567", owes: "S/ 0.00" },
  { name: "Luis Rojas", id: "10458712", owes: "S/ 27.80" },
  { name: "Rosa Quispe", id: "41239876", owes: "S/ 13.00" },
  { name: "Bodega El Sol", id: "20498765432", owes: "S/ 1,204.00" },
];

export function Phone() {
  const [search, setSearch] = useState("");
  const shown = clients.filter(({ name }) => name.toLowerCase().includes(search.toLowerCase()));
  return (
    <div className={styles.columns}>
      <div className={styles.phoneScreen}>
        <PhoneSearchField label="Buscar cliente" value={search} onChange={setSearch} />
        {shown.length > 0 ? (
          <PhoneListGroup label="Clientes">
            {shown.map(({ name, id, owes }) => (
              <PhoneListRow
                key={id}
                title={name}
                subtitle={id}
                trailing={owes}
                onPress={() => {}}
              />
            ))}
            <PhoneListRow title="Total" trailing="S/ 1,569.90" leading={<Store size={20} />} />
            <PhoneListRow title="Sin permiso" onPress={() => {}} disabled />
          </PhoneListGroup>
        ) : (
          <PhoneEmptyState
            icon={<SearchX size={24} />}
            title="Sin resultados"
            message={`Ningún cliente se llama “${search}”.`}
            actionLabel="Ver todos"
            onAction={() => setSearch("")}
          />
        )}
        <StickyActionBar>
          <ActionButton label="Nuevo cliente" />
        </StickyActionBar>
      </div>
      <SectionCard title="Cabeceras" subtitle="Dentro de una ventana que ya muestra “Clientes”">
        <div className={styles.stack}>
          <ShellHeaderContext value={{ title: "Clientes", canGoBack: true }}>
            <PageHeader title="Clientes" onBack={() => {}} />
            <PageHeader title="Clientes" subtitle="Solo el subtítulo" onBack={() => {}} />
            <PageHeader
              title="Clientes"
              backLabel="Volver a la lista"
              onBack={() => {}}
              badge="12 activos"
            />
          </ShellHeaderContext>
          <PageHeader
            title="Fiados"
            subtitle="Ventas al crédito y cobranza"
            onBack={() => {}}
            badge="3 vencidos"
            isReadOnly
          />
        </div>
      </SectionCard>
    </div>
  );
}
