/*
 * Lists the combos, as a table with icon buttons or as phone rows with a menu, and runs the
 * actions on them. Both layouts take their actions from one function, so they offer the same ones
 * under the same conditions. Pausing and deleting are done here through the combo service,
 * followed by the parent's refresh; editing and moving packages are handed up to the parent.
 * Deleting first passes through a confirmation, which is open as long as a combo is held in state.
 */
import {
  CirclePause,
  CirclePlay,
  PackageMinus,
  PackageOpen,
  PackagePlus,
  Pencil,
  Trash2,
} from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionMenu, type MenuItem } from "#app/widgets/ActionMenu";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { EmptyState } from "#app/widgets/EmptyState";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { useAction } from "#app/widgets/useAction";
import { moneyText } from "#core/db/money/soles";
import type { PackTask } from "./ComboStockDialog";
import styles from "./CombosTable.module.css";
import { type ComboProduct, type ComboRow, comboStatuses, comboTypeLabels } from "./comboListRules";

interface CombosTableProps {
  rows: readonly ComboRow[];
  canEdit: boolean;
  onEdit: (product: ComboProduct) => void;
  onMovePacks: (task: PackTask) => void;
  onChanged: () => Promise<void>;
}

export function CombosTable(props: CombosTableProps) {
  const { rows, canEdit, onEdit, onMovePacks, onChanged } = props;
  const { storeId } = useSession();
  // The combo waiting for confirmation; null means that no deletion is being asked about.
  const [doomed, setDoomed] = useState<ComboProduct | null>(null);
  // One action serves all rows, so while one combo is being switched the pause button is disabled
  // on the others too, and an error shows once above the list.
  const switchActive = useAction(async ({ id, combo }: ComboProduct) => {
    // Sends the opposite of the state in the row. The refresh afterwards matters: without it the
    // row would keep its old label, and the next press would send the same value again.
    await serviceRegistry.combos.setComboActive(storeId, id, !combo.isActive);
    await onChanged();
  }, "No se pudo completar la accion");

  const actionsFor = ({ product }: ComboRow): MenuItem[] => {
    const { combo, currentStock } = product;
    // Just combos of this type have packages of their own to make or take apart; the others get
    // three actions instead of five.
    const isAssembled = combo.type === "ARMADO";
    return [
      { label: "Editar", icon: Pencil, onSelect: () => onEdit(product) },
      {
        label: combo.isActive ? "Pausar" : "Activar",
        icon: combo.isActive ? CirclePause : CirclePlay,
        onSelect: () => switchActive.run(product),
        disabled: switchActive.isRunning,
      },
      ...(isAssembled
        ? [
            {
              label: "Armar",
              icon: PackagePlus,
              // Stays enabled even if no package can be made, because the limit is worked out in
              // the dialog. Taking apart is disabled here, since the row already knows that there
              // are no packages.
              onSelect: () => onMovePacks({ combo: product, mode: "ASSEMBLE" }),
            },
            {
              label: "Desarmar",
              icon: PackageMinus,
              onSelect: () => onMovePacks({ combo: product, mode: "DISASSEMBLE" }),
              disabled: currentStock <= 0,
            },
          ]
        : []),
      { label: "Eliminar", icon: Trash2, onSelect: () => setDoomed(product), isDanger: true },
    ];
  };

  return (
    <>
      {switchActive.error && <Notice variant="danger">{switchActive.error}</Notice>}
      <RecordList
        label="Combos"
        items={rows}
        keyOf={({ product }) => product.id}
        columns={canEdit ? [...columns, actionColumn(actionsFor)] : columns}
        phoneRow={(row) => ({
          title: row.product.name,
          subtitle: row.content,
          more: (
            <>
              <Status {...row} />
              {row.available !== null && (
                <span>
                  <Available {...row} /> disponibles
                </span>
              )}
            </>
          ),
          trailing: <Price {...row} />,
          actions: canEdit && (
            <ActionMenu label={`Acciones de ${row.product.name}`} items={actionsFor(row)} />
          ),
        })}
        empty={
          <SectionCard>
            <EmptyState
              icon={PackageOpen}
              title="Aun no hay combos"
              description="Crea uno o aplica una recomendacion."
            />
          </SectionCard>
        }
      />
      {doomed && (
        <DeleteComboDialog combo={doomed} onDeleted={onChanged} onClose={() => setDoomed(null)} />
      )}
    </>
  );
}

/**
 * Kept outside the component because these columns need nothing from its props or state. The
 * actions column does, so it is built on render and added just for those who may edit.
 */
const columns: readonly Column<ComboRow>[] = [
  {
    title: "Combo",
    cell: ({ product: { name, combo } }) => (
      <CellLines title={name} detail={`${combo.sku} · ${comboTypeLabels[combo.type]}`} isBold />
    ),
  },
  { title: "Productos", cell: ({ content }) => content },
  { title: "Precio", isNumeric: true, cell: (row) => <Price {...row} /> },
  { title: "Disponible", isNumeric: true, cell: (row) => <Available {...row} /> },
  { title: "Estado", cell: (row) => <Status {...row} /> },
];

const actionColumn = (actionsFor: (row: ComboRow) => readonly MenuItem[]): Column<ComboRow> => ({
  title: "Acciones",
  isTitleHidden: true,
  // The label is the key of each button, so two actions of one row must not share a label. An
  // action without an icon falls back to the pencil.
  cell: (row) => (
    <span className={styles.actions}>
      {actionsFor(row).map(({ label, icon, onSelect, isDanger, disabled }) => (
        <IconButton
          key={label}
          icon={icon ?? Pencil}
          label={label}
          onClick={onSelect}
          disabled={disabled}
          className={isDanger ? styles.danger : undefined}
        />
      ))}
    </span>
  ),
});

/**
 * A badge appears just for a real saving: 13 shows "-13%", while 0 or -13, a combo dearer than its
 * parts, shows the price alone.
 */
const Price = ({ product, discountPct }: ComboRow) => (
  <>
    <span className={styles.price}>{moneyText(product.price)}</span>
    {discountPct > 0 && <span className={styles.discount}>-{discountPct}%</span>}
  </>
);

/**
 * Null and 0 differ: null means there is no figure and shows a dash, 0 is shown as a number in its
 * own style. The phone row leaves the null case out altogether.
 */
const Available = ({ available }: ComboRow) => (
  <span className={available === 0 ? styles.none : undefined}>{available ?? "—"}</span>
);

function Status({ status }: ComboRow) {
  const { label, tone } = comboStatuses[status];
  return <StatusBadge variant={tone}>{label}</StatusBadge>;
}

interface DeleteComboDialogProps {
  combo: ComboProduct;
  onDeleted: () => Promise<void>;
  onClose: () => void;
}

function DeleteComboDialog({ combo, onDeleted, onClose }: DeleteComboDialogProps) {
  const { storeId } = useSession();
  // Deletes, refreshes, then closes. If the deletion throws, neither of the other two steps runs,
  // so the dialog stays open and the combo stays listed.
  const remove = useAction(async () => {
    await serviceRegistry.combos.deleteCombo(storeId, combo.id);
    await onDeleted();
    onClose();
  }, "No se pudo completar la accion");
  return (
    <ConfirmDialog
      title="Eliminar combo"
      icon={Trash2}
      confirmLabel="Eliminar"
      isDanger
      action={remove}
      onClose={onClose}
    >
      {`Eliminar el combo "${combo.name}"? Las ventas pasadas se conservan.`}
    </ConfirmDialog>
  );
}
