import type { PlannedRow } from "./pushPlan";

const rowsPerBatch = 200;
const charactersPerBatch = 500_000;

/** Walks through the rows in calls of bounded size, made one at a time: writing all of them at once would freeze the screen. */
export function* splitPushBatches(rows: readonly PlannedRow[]): Generator<PlannedRow[]> {
  let batch: PlannedRow[] = [];
  let characters = 0;
  for (const planned of rows) {
    const text = JSON.stringify(planned.row);
    const isFull = batch.length >= rowsPerBatch || characters + text.length > charactersPerBatch;
    if (batch.length > 0 && isFull) {
      yield batch;
      batch = [];
      characters = 0;
    }
    batch.push(
      hasUnstorableText(text) ? { ...planned, row: toStorableText(planned.row) } : planned,
    );
    characters += text.length;
  }
  if (batch.length > 0) yield batch;
}

/** Half an emoji or a zero character in one name would make the backend refuse the whole call, every time. */
const hasUnstorableText = (json: string): boolean => /\\u(0000|d[89a-f])/.test(json);

function toStorableText<Value>(value: Value): Value {
  if (typeof value === "string") return storable(value) as Value;
  if (Array.isArray(value)) return value.map(toStorableText) as Value;
  if (typeof value !== "object" || value === null) return value;
  const members = Object.entries(value).map(([name, member]) => [
    storable(name),
    toStorableText(member),
  ]);
  return Object.fromEntries(members);
}

/** A browser that lacks `toWellFormed` reads half characters by the same pattern. */
const storable = (text: string): string =>
  text.replace(/\p{Surrogate}/gu, "\uFFFD").replaceAll("\0", "");
