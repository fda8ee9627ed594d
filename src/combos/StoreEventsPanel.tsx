/*
 * Shows the store's events, latest date first, and lets editors add or remove them. The events are
 * not copied into state: they are read from the session's store on each render, so a change
 * becomes visible once the parent's refresh has renewed that record. Adding and removing both
 * build a complete new list and save it the same way, and they share one action, hence one busy
 * state and one error message.
 */
import { CalendarDays, Trash2 } from "lucide-react";
import { type FormEvent, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { SubmitButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import { CellLines } from "#app/widgets/RecordList";
import { SectionCard } from "#app/widgets/SectionCard";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { inTimeOrder, limaDate } from "#core/calendar";
import { generateUuid } from "#core/uuid";
import styles from "./StoreEventsPanel.module.css";
import {
  eventKindLabel,
  type StoreEvent,
  type StoreEventKind,
  storeEventKinds,
} from "./storeEventRules";

interface StoreEventsPanelProps {
  canEdit: boolean;
  /** Resolves once the store's record holds what was saved. */
  onSaved: () => Promise<void>;
}

export function StoreEventsPanel({ canEdit, onSaved }: StoreEventsPanelProps) {
  const { store, storeId } = useSession();
  // Of the store's record: another device may have added some since this screen was opened.
  const events = store?.comboEvents ?? [];
  const [name, setName] = useState("");
  const [date, setDate] = useState("");
  const [kind, setKind] = useState<StoreEventKind>("PARTIDO");
  // Dates are compared as year-month-day text, which sorts like time: "2026-03-09" is before
  // "2026-03-10" and is marked as past. An event of today is not.
  const today = limaDate(new Date());

  // The action takes the work to do as an argument, so that adding and removing can share it. The
  // remove buttons and the submit button both follow its running state.
  const change = useAction((act: () => Promise<void>) => act(), "No se pudo guardar el evento");

  // Expects the full list, not a single change: an event left out of it is an event removed.
  async function save(list: readonly StoreEvent[]) {
    await serviceRegistry.combos.saveComboEvents(storeId, list);
    await onSaved();
  }

  async function add() {
    // The form turns off the browser's own validation, so this is where empty fields are stopped.
    // A name of just spaces counts as empty. Throwing ends the action before anything is saved.
    if (!name.trim() || !date) throw new Error("Escribe el nombre y la fecha del evento.");
    await save([...events, { id: generateUuid(), name: name.trim(), date, kind }]);
    // Reached just after the save and the refresh have succeeded, so a failure leaves the typed
    // text for another try. The kind is kept for the next event.
    setName("");
    setDate("");
  }

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    change.run(add);
  }

  return (
    <SectionCard
      title="Eventos de la tienda"
      subtitle="Registra partidos, ferias o campanas. El sistema sugiere combos unos dias antes y aprende de lo vendido en eventos pasados."
    >
      <div className={styles.content}>
        {canEdit && (
          <form className={styles.form} onSubmit={submit} noValidate>
            <TextField
              label="Evento"
              maxLength={60}
              placeholder="Peru vs Brasil"
              value={name}
              onChange={setName}
            />
            <TextField label="Fecha" type="date" value={date} onChange={setDate} />
            <SelectField label="Tipo" options={storeEventKinds} value={kind} onChange={setKind} />
            <SubmitButton label="Agregar" variant="secondary" isBusy={change.isRunning} />
          </form>
        )}
        {change.error && <Notice variant="danger">{change.error}</Notice>}
        {events.length === 0 && <EmptyState icon={CalendarDays} title="Sin eventos registrados" />}
        <ul aria-label="Eventos" className={styles.events}>
          {latestFirst(events).map((event) => (
            <li key={event.id}>
              <div>
                <CellLines
                  title={event.name}
                  detail={`${event.date} · ${eventKindLabel(event.kind)}${event.date < today ? " · pasado" : ""}`}
                  isBold
                />
              </div>
              {canEdit && (
                <IconButton
                  icon={Trash2}
                  label={`Eliminar ${event.name}`}
                  disabled={change.isRunning}
                  onClick={() =>
                    change.run(() => save(events.filter((other) => other.id !== event.id)))
                  }
                />
              )}
            </li>
          ))}
        </ul>
      </div>
    </SectionCard>
  );
}

/**
 * Sorts a copy, because sort works in place and the list belongs to the session's store. Swapping
 * the arguments turns the order round.
 */
const latestFirst = (events: readonly StoreEvent[]): StoreEvent[] =>
  [...events].sort((a, b) => inTimeOrder(b.date, a.date));
