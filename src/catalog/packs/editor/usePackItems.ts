/*
 * Holds the items of the chosen pack and carries each change to the backend before showing it.
 * Changes, photos and removals pass through write, which allows one write per item, marks it as
 * busy and keeps its last error by id. Reading a pack empties the list first, and only the latest
 * reading may fill it. Adding stands apart, because a new item has no id yet.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { errorMessage } from "#app/widgets/errorMessage";
import { compressImageFile } from "#catalog/photos/compressImage";
import { type CatalogPackId, defaultCatalogPack } from "../catalogPackRules";
import { shrinkPackImage } from "../packImage";
import {
  detailsChange,
  type EditedPackItem,
  type PackChange,
  type PackItemForm,
  packFailureText,
} from "./packEditorRules";

export type PackItems = ReturnType<typeof usePackItems>;

const failureText = (cause: unknown): string =>
  packFailureText(errorMessage(cause, "No se pudo guardar en la nube."));

/** The items of one pack. A change shows once the backend has taken it. */
export function usePackItems() {
  const { catalogPack } = serviceRegistry;
  const [pack, setPack] = useState<CatalogPackId>(defaultCatalogPack);
  const [items, setItems] = useState<readonly EditedPackItem[] | null>(null);
  const [loadError, setLoadError] = useState<string | null>(null);
  const [savingIds, setSavingIds] = useState<ReadonlySet<string>>(new Set());
  const [errors, setErrors] = useState<Readonly<Record<string, string | null>>>({});
  // Number of the latest reading. If pack B is chosen while A still loads, it goes from 1 to 2;
  // A's late answer compares its own 1 with 2 and is dropped, and so is its error.
  const lastReading = useRef(0);
  // A ref changes at once, while savingIds holds the value of the last render.
  const writing = useRef(new Set<string>()); // a second press can come before the next render

  async function read(id: CatalogPackId): Promise<void> {
    lastReading.current += 1;
    const reading = lastReading.current;
    setPack(id);
    setItems(null);
    setLoadError(null);
    try {
      const found = await catalogPack.listWithoutPhotos(id);
      if (reading === lastReading.current) setItems(found);
    } catch (cause) {
      if (reading === lastReading.current) setLoadError(failureText(cause));
    }
  }
  // The effect event sees the current pack without making it a dependency, so this runs on mount
  // and later packs come through select.
  const readFirst = useEffectEvent(() => void read(pack));
  useEffect(() => readFirst(), []);

  const noteError = (id: string, error: string | null) =>
    setErrors((current) => ({ ...current, [id]: error }));

  /** One write at a time for each item. Answers why it failed, or null. */
  async function write(id: string, act: () => Promise<void>): Promise<string | null> {
    if (writing.current.has(id)) return "Espere a que termine de guardarse.";
    writing.current.add(id);
    // A copy, because React compares state by identity: handing over the same mutated set would
    // cause no render.
    setSavingIds(new Set(writing.current));
    noteError(id, null);
    let error: string | null = null;
    // A failure becomes text here instead of a rejection, so the lines below still run and free
    // the item for another try.
    await act().catch((cause: unknown) => {
      error = failureText(cause);
    });
    noteError(id, error);
    writing.current.delete(id);
    setSavingIds(new Set(writing.current));
    return error;
  }

  async function change(id: string, wanted: PackChange): Promise<string | null> {
    // A refused change never reaches the backend, but its text is kept where a failed write would
    // leave its own.
    if (!wanted.ok) {
      noteError(id, wanted.error);
      return wanted.error;
    }
    return write(id, () => store(id, wanted.value));
  }

  async function store(id: string, patch: Partial<EditedPackItem>): Promise<void> {
    await catalogPack.updateItem(id, patch);
    // The list relies on hasImage, which a patch doesn't carry. A new photo sets it to true and an
    // empty one to false; a patch without an image leaves it as it was.
    const shown = patch.image === undefined ? patch : { ...patch, hasImage: Boolean(patch.image) };
    // While another pack loads the list is null and stays so; an id that isn't in the list changes
    // nothing.
    setItems((all) => all?.map((item) => (item.id === id ? { ...item, ...shown } : item)) ?? null);
  }

  return {
    pack,
    /** Null until they were read. */
    items,
    loadError,
    select: (id: CatalogPackId) => void read(id),
    isSaving: (id: string) => savingIds.has(id),
    errorOf: (id: string) => errors[id] ?? null,
    change,
    setPhoto: (id: string, picture: Blob) =>
      write(id, async () => {
        // Shrinking happens inside the write, so the item counts as busy meanwhile and a picture
        // that stays too heavy ends as the item's error.
        const image = await shrinkPackImage((side, quality) =>
          compressImageFile(picture, side, side, quality),
        );
        await store(id, { image, imageSource: "MANUAL" });
      }),
    remove: (id: string) =>
      write(id, async () => {
        await catalogPack.deleteItem(id);
        setItems((all) => all?.filter((item) => item.id !== id) ?? null);
      }),
    /** The new item stands at the top. */
    add: async (form: PackItemForm): Promise<void> => {
      const details = detailsChange(form);
      // Unlike change, this rejects: there is no id under which an error could be kept, so the
      // caller has to catch it.
      if (!details.ok) throw new Error(details.error);
      // detailsChange fills all four on success; the defaults only satisfy the partial type.
      const { name = "", category = "", unit = "", price = 0 } = details.value;
      const created = await catalogPack.createItem({ pack, name, category, unit, price });
      setItems((all) => (all && created.pack === pack ? [created, ...all] : all));
    },
  };
}
