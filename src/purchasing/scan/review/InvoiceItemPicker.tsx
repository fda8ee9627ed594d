import { useDeferredValue, useMemo, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { ReceptionSheet } from "#purchasing/reception/phone/ReceptionSheet";
import { type CatalogItem, catalogItemKey } from "../matching/catalogItemRules";
import { pickableItems } from "./pickerRules";
import type { ReviewLine } from "./reviewLineRules";

interface InvoiceItemPickerProps {
  line: ReviewLine;
  items: readonly CatalogItem[];
  /** Bakeries choose among one kind at a time; null shows both. */
  itemType: CatalogItem["itemType"] | null;
  onChangeType: (type: CatalogItem["itemType"]) => void;
  onPick: (item: CatalogItem) => void;
  onCreate: () => void;
  onClose: () => void;
}

/** Says what of the store a printed line is. */
export function InvoiceItemPicker(props: InvoiceItemPickerProps) {
  const { line, items, itemType, onPick } = props;
  const [search, setSearch] = useState("");
  const wanted = useDeferredValue(search);
  const shown = useMemo(() => {
    const proposed = line.match.candidates.flatMap(
      ({ item }) => items.find((own) => catalogItemKey(own) === catalogItemKey(item)) ?? [],
    );
    return pickableItems(items, { search: wanted, itemType, proposed });
  }, [items, wanted, itemType, line]);

  return (
    <ReceptionSheet
      isOpen
      title="Elegir producto"
      onClose={props.onClose}
      footer={
        <ActionButton label="Crear producto nuevo" variant="secondary" onClick={props.onCreate} />
      }
    >
      <p>La factura dice: {line.printed.description || "sin descripción"}</p>
      {itemType && (
        <MobileSegmented
          label="Tipo"
          options={[
            { value: "RAW_MATERIAL", label: "Insumo" },
            { value: "PRODUCT", label: "Producto" },
          ]}
          value={itemType}
          onChange={props.onChangeType}
        />
      )}
      <PhoneSearchField label="Buscar producto o código" value={search} onChange={setSearch} />
      {shown.length === 0 ? (
        <p role="status">Nada coincide. Prueba otra palabra o crea el producto.</p>
      ) : (
        <PhoneListGroup label="Productos">
          {shown.map((item) => (
            <PhoneListRow
              key={catalogItemKey(item)}
              title={item.name}
              subtitle={`Stock ${item.currentStock} ${item.baseUnit}`}
              onPress={() => onPick(item)}
            />
          ))}
        </PhoneListGroup>
      )}
    </ReceptionSheet>
  );
}
