import { CirclePause, CirclePlay, Contact, Pencil } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionMenu } from "#app/widgets/ActionMenu";
import { EmptyState } from "#app/widgets/EmptyState";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatMoney } from "#core/db/money/cents";
import type { Supplier } from "#core/db/records/supplier";
import styles from "./SupplierTable.module.css";
import { supplierDisplayName } from "./supplierMatchRules";
import { paymentTermsLabel, supplierCadenceText } from "./supplierTermRules";

interface SupplierTableProps {
  suppliers: readonly Supplier[];
  isLoading: boolean;
  /** The search and the filter behind the list. */
  listKey: string;
  onOpen: (supplier: Supplier) => void;
  /** Missing for somebody who only looks. */
  changes?:
    | {
        onEdit: (supplier: Supplier) => void;
        onToggleActive: (supplier: Supplier) => void;
      }
    | undefined;
}

export function SupplierTable(props: SupplierTableProps) {
  const { suppliers, isLoading, listKey, onOpen, changes } = props;

  const columns: readonly Column<Supplier>[] = [
    {
      title: "Proveedor",
      cell: (supplier) => (
        <CellLines
          isBold
          title={supplierDisplayName(supplier)}
          detail={supplier.tradeName && supplier.legalName}
        />
      ),
    },
    { title: "RUC", cell: ({ ruc }) => ruc ?? "Sin RUC" },
    {
      title: "Contacto",
      cell: (supplier) => (
        <CellLines
          title={supplier.contactName ?? "Sin contacto"}
          detail={waysToReach(supplier) || undefined}
        />
      ),
    },
    {
      title: "Compras",
      isWideOnly: true,
      cell: (supplier) => (
        <CellLines
          title={supplierCadenceText(supplier)}
          detail={paymentTermsLabel(supplier.creditDays)}
        />
      ),
    },
    { title: "Pedido mínimo", isNumeric: true, isWideOnly: true, cell: minimumOrderText },
    { title: "Estado", cell: ({ active }) => <ActiveBadge isActive={active} /> },
    ...(changes ? [{ title: "Acciones", isNumeric: true, cell: buttons }] : []),
  ];

  function buttons(supplier: Supplier) {
    const word = toggleWord(supplier);
    return (
      <div className={styles.actions}>
        <ActionButton
          label="Editar"
          variant="secondary"
          size="sm"
          aria-label={`Editar ${supplier.legalName}`}
          onClick={() => changes?.onEdit(supplier)}
        />
        <ActionButton
          label={word}
          variant="secondary"
          size="sm"
          aria-label={`${word} ${supplier.legalName}`}
          onClick={() => changes?.onToggleActive(supplier)}
        />
      </div>
    );
  }

  return (
    <RecordList
      label="Proveedores"
      items={suppliers}
      keyOf={({ id }) => id}
      columns={columns}
      listKey={listKey}
      onOpen={onOpen}
      phoneRow={(supplier) => ({
        title: supplierDisplayName(supplier),
        subtitle: supplier.ruc ? `RUC ${supplier.ruc}` : "Sin RUC",
        more: (
          <>
            {supplierCadenceText(supplier)}
            {!supplier.active && <ActiveBadge isActive={false} />}
          </>
        ),
        actions: changes && (
          <ActionMenu
            label={`Acciones para ${supplier.legalName}`}
            items={[
              { label: "Editar", icon: Pencil, onSelect: () => changes.onEdit(supplier) },
              {
                label: toggleWord(supplier),
                icon: supplier.active ? CirclePause : CirclePlay,
                onSelect: () => changes.onToggleActive(supplier),
              },
            ]}
          />
        ),
      })}
      empty={
        isLoading ? (
          <EmptyState icon={Contact} title="Cargando proveedores..." />
        ) : (
          <EmptyState
            icon={Contact}
            title="Sin proveedores"
            description="Agrega uno aquí o al registrar una recepción."
          />
        )
      }
    />
  );
}

const ActiveBadge = ({ isActive }: { isActive: boolean }) => (
  <StatusBadge variant={isActive ? "success" : "neutral"}>
    {isActive ? "Activo" : "Inactivo"}
  </StatusBadge>
);

const toggleWord = ({ active }: Supplier): string => (active ? "Desactivar" : "Activar");

const waysToReach = ({ whatsapp, email }: Supplier): string =>
  [whatsapp, email].filter(Boolean).join(" · ");

const minimumOrderText = ({ minimumOrderCents }: Supplier): string =>
  minimumOrderCents ? formatMoney(minimumOrderCents) : "-";
