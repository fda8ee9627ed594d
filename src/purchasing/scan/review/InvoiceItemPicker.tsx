/*
 * Lets somebody search the store's items for one printed line, pick one or ask for a new one. The
 * items become search texts, pickerItems selects from them by the line's match, the type and the
 * typed words, and shortList cuts the result for display. Only the typed text is kept here; the
 * type and what follows a pick belong to the caller.
 */
import { useDeferredValue, useMemo, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { shortList } from "#app/widgets/shortList";
import { ReceptionSheet } from "#purchasing/reception/phone/ReceptionSheet";
import { formatLineQuantity } from "#purchasing/reception/receivedQuantityLabel";
import { type CatalogItem, catalogItemKey } from "../matching/catalogItemRules";
import { itemSearchTexts, pickerItems } from "./pickerRules";
import type { ReviewLine } from "./reviewLineRules";

interface InvoiceItemPickerProps {
  line: ReviewLine;
  items: readonly CatalogItem[];
  /** Null where products and raw materials are listed together. */
  itemType: CatalogItem["itemType"] | null;
  /**
   * Comes from the type switch, which is shown only when itemType is not null.
   */
  onItemTypeChange: (type: CatalogItem["itemType"]) => void;
  /**
   * The sheet only reports the pick. Closing it is up to the caller.
   */
  onPick: (item: CatalogItem) => void;
  onCreate: () => void;
  onClose: () => void;
}

/**
 * The values are those of CatalogItem's itemType, and as const keeps them from widening to string.
 */
const itemTypes = [
  { value: "RAW_MATERIAL", label: "Insumo" },
  { value: "PRODUCT", label: "Producto" },
] as const;

const pickerResultLimit = 40;

/** Finds what a printed line is, among all that the store has. */
export function InvoiceItemPicker(props: InvoiceItemPickerProps) {
  const { line, items, itemType } = props;
  const [search, setSearch] = useState("");
  const wanted = useDeferredValue(search); // the list may follow a little later than the field
  // The texts depend on the items alone and so outlast the typing; only the selection below runs
  // again for new words. useMemo compares by identity, so a new items array with the same content
  // builds them anew.
  const texts = useMemo(() => itemSearchTexts(items), [items]);
  const found = useMemo(
    () => pickerItems(texts, line.match, itemType, wanted),
    [texts, line.match, itemType, wanted],
  );
  // The cut comes after the search, so an item beyond the first 40 can still be brought up with
  // narrower words. An empty list shows the hint to try another word or create the product.
  const { listed, moreText } = shortList(found, pickerResultLimit);
  return (
    <ReceptionSheet
      isOpen
      onClose={props.onClose}
      title="Elegir producto"
      footer={
        <ActionButton label="Crear producto nuevo" variant="secondary" onClick={props.onCreate} />
      }
    >
      <p>La factura dice: {line.printed.description || "sin descripción"}</p>
      {itemType && (
        <MobileSegmented
          label="Tipo"
          options={itemTypes}
          value={itemType}
          onChange={props.onItemTypeChange}
        />
      )}
      <PhoneSearchField label="Buscar producto o código" value={search} onChange={setSearch} />
      {listed.length > 0 ? (
        <PhoneListGroup label="Productos">
          {listed.map((item) => (
            <PhoneListRow
              key={catalogItemKey(item)}
              title={item.name}
              subtitle={`Stock ${formatLineQuantity(item.currentStock)} ${item.baseUnit}`}
              onPress={() => props.onPick(item)}
            />
          ))}
        </PhoneListGroup>
      ) : (
        <p role="status">Nada coincide. Prueba otra palabra o crea el producto.</p>
      )}
      {moreText && <p>{moreText}</p>}
    </ReceptionSheet>
  );
}
