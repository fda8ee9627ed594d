import { CircleSlash, ListChecks, Pencil, RotateCcw, X } from "lucide-react";
import type { RefObject } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionMenu, type MenuItem } from "#app/widgets/ActionMenu";
import { useFormFactor } from "#app/widgets/formFactor";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { ProductPicture } from "#catalog/catalogScreen/ProductPicture";
import { packagingDisplayName } from "#catalog/packagingRules";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import {
  type SoldOutKey,
  sellableSizes,
  sizeSoldOutKey,
  soldOutPart,
} from "../soldOut/soldOutRules";
import styles from "./MenuDishRow.module.css";
import { dishSummaryLines } from "./menuListRules";

interface MenuDishRowProps {
  dish: Product;
  productsById: ReadonlyMap<ProductId, Product>;
  marked: ReadonlySet<SoldOutKey>;
  place: RefObject<HTMLElement | null> | undefined;
  onMark: (key: SoldOutKey, soldOut: boolean) => void;
  onEdit: (product: Product) => void;
  onOpenOptions: (dish: Product) => void;
  onRemove: (dish: Product) => void;
}

/** A dish of the menu, with what can be done to it. */
export function MenuDishRow(props: MenuDishRowProps) {
  const { dish, productsById, marked, onMark } = props;
  const { formFactor } = useFormFactor();
  const isSoldOut = marked.has(dish.id);
  const missing = soldOutPart(dish, productsById, marked);
  const actions: MenuItem[] = [
    { label: "Editar", icon: Pencil, onSelect: () => props.onEdit(dish) },
    {
      label: "Opciones de este plato",
      icon: ListChecks,
      onSelect: () => props.onOpenOptions(dish),
    },
    {
      label: "Quitar de la carta",
      icon: X,
      onSelect: () => props.onRemove(dish),
    },
  ];
  return (
    <li ref={props.place as RefObject<HTMLLIElement>} className={styles.dish}>
      {dish.imageUrl && <ProductPicture product={dish} />}
      <div className={styles.texts}>
        <strong>
          {dish.name} {isSoldOut && <StatusBadge variant="danger">Agotado</StatusBadge>}
          {!isSoldOut && missing && (
            <StatusBadge variant="danger">{`Agotado: ${missing.name}`}</StatusBadge>
          )}
        </strong>
        {dishSummaryLines(dish, productsById).map((line) => (
          <p key={line}>{line}</p>
        ))}
        <SizeToggles dish={dish} marked={marked} onMark={onMark} />
      </div>
      <div className={styles.actions}>
        <ActionButton
          label={isSoldOut ? "Volver a vender" : "Marcar agotado"}
          icon={isSoldOut ? RotateCcw : CircleSlash}
          size="sm"
          variant="secondary"
          onClick={() => onMark(dish.id, !isSoldOut)}
        />
        {formFactor === "PHONE" ? (
          <ActionMenu label={`Acciones para ${dish.name}`} items={actions} />
        ) : (
          actions.map(({ label, icon, onSelect }) => (
            <ActionButton
              key={label}
              label={label}
              icon={icon}
              size="sm"
              variant="secondary"
              onClick={onSelect}
            />
          ))
        )}
      </div>
    </li>
  );
}

type SizeTogglesProps = Pick<MenuDishRowProps, "dish" | "marked" | "onMark">;

/** Each size can be sold out by itself. */
function SizeToggles({ dish, marked, onMark }: SizeTogglesProps) {
  const sizes = sellableSizes(dish);
  if (sizes.length === 0) return null;
  return (
    <fieldset aria-label={`Tamaños a la venta de ${dish.name}`} className={styles.sizes}>
      {sizes.map((size) => {
        const key = sizeSoldOutKey(dish.id, size.id);
        const isSoldOut = marked.has(key);
        const name = packagingDisplayName(size);
        return (
          <button
            key={size.id}
            type="button"
            aria-pressed={isSoldOut}
            aria-label={
              isSoldOut
                ? `Volver a vender ${dish.name} ${name}`
                : `Marcar ${dish.name} ${name} como agotado`
            }
            onClick={() => onMark(key, !isSoldOut)}
          >
            {isSoldOut ? (
              <>
                <s>{name}</s> Agotado
              </>
            ) : (
              name
            )}
          </button>
        );
      })}
    </fieldset>
  );
}
