/*
 * Lets people narrow the shift's orders by state, kind and waiter. The state chips are always in
 * sight, while kind and waiter sit in a panel that opens on demand. The filter itself belongs to
 * the parent: a choice sends a copy with one field changed through onChange, so the other choices
 * survive. Only whether the panel is open is kept here.
 */
import { SlidersHorizontal } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { FilterChip } from "#app/widgets/FilterChip";
import styles from "./ShiftOrderFilters.module.css";
import {
  type ShiftOrderFilter,
  type ShiftOrderGroup,
  type ShiftOrderKind,
  type ShiftWaiter,
  shiftOrderGroupLabels,
  shiftOrderKindLabels,
} from "./shiftOrderRules";

interface ShiftOrderFiltersProps {
  filter: ShiftOrderFilter;
  onChange: (filter: ShiftOrderFilter) => void;
  waiters: readonly ShiftWaiter[];
  /**
   * Without voided orders the VOID chip is left out, unless it is the chosen one: an active filter
   * must stay visible.
   */
  hasVoid: boolean;
}

/**
 * The order of the keys in the label tables is the order of the chips. The cast is needed because
 * Object.keys answers plain strings.
 */
const groups = Object.keys(shiftOrderGroupLabels) as readonly ShiftOrderGroup[];
const kinds = Object.keys(shiftOrderKindLabels) as readonly ShiftOrderKind[];

export function ShiftOrderFilters(props: ShiftOrderFiltersProps) {
  const { filter, onChange, waiters, hasVoid } = props;
  const [isOpen, setIsOpen] = useState(false);
  const { group, kind, waiterId } = filter;
  // Counts what the closed panel would hide. The state isn't counted, as its chips are in view: a
  // chosen kind with waiter "ALL" gives "Filtros (1)".
  const count = [kind, waiterId].filter((choice) => choice !== "ALL").length;
  const hasWaiters = waiters.length > 1 || waiterId !== "ALL";

  return (
    <div className={styles.filters}>
      <div className={styles.row}>
        <fieldset aria-label="Estado" className={styles.chips}>
          {groups
            .filter((id) => id !== "VOID" || hasVoid || group === "VOID")
            .map((id) => (
              <FilterChip
                key={id}
                label={shiftOrderGroupLabels[id]}
                isActive={id === group}
                onClick={() => onChange({ ...filter, group: id })}
              />
            ))}
        </fieldset>
        <ActionButton
          variant="secondary"
          icon={SlidersHorizontal}
          label={count > 0 ? `Filtros (${count})` : "Filtros"}
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
        />
      </div>
      {isOpen && (
        <div className={styles.panel}>
          <Choices
            label="Tipo"
            options={kinds.map((id) => ({ id, name: shiftOrderKindLabels[id] }))}
            chosen={kind}
            onChoose={(chosen) => onChange({ ...filter, kind: chosen })}
          />
          {hasWaiters && (
            <Choices
              label="Mozo"
              options={waiters}
              chosen={waiterId}
              onChoose={(chosen) => onChange({ ...filter, waiterId: chosen })}
            />
          )}
        </div>
      )}
    </div>
  );
}

interface ChoicesProps<Id extends string> {
  label: string;
  options: readonly { readonly id: Id; readonly name: string }[];
  chosen: Id | "ALL";
  onChoose: (id: Id | "ALL") => void;
}

function Choices<Id extends string>({ label, options, chosen, onChoose }: ChoicesProps<Id>) {
  return (
    <fieldset className={styles.choices}>
      <legend>{label}</legend>
      <FilterChip label="Todos" isActive={chosen === "ALL"} onClick={() => onChoose("ALL")} />
      {options.map(({ id, name }) => (
        <FilterChip key={id} label={name} isActive={id === chosen} onClick={() => onChoose(id)} />
      ))}
    </fieldset>
  );
}
