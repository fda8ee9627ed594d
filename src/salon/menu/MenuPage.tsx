import { FolderInput, Layers, PackagePlus, Plus, UtensilsCrossed } from "lucide-react";
import {
  type RefObject,
  useDeferredValue,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SearchInput } from "#app/widgets/SearchInput";
import { SectionCard } from "#app/widgets/SectionCard";
import { usePageBack } from "#app/widgets/usePageBack";
import {
  groupMenuItemsByCategory,
  isDish,
  listMenuCategories,
  type MenuGroup,
  withDefaultMenuCategories,
} from "#catalog/menuItemRules";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { SoldOutKey } from "../soldOut/soldOutRules";
import { useSoldOut } from "../soldOut/useSoldOut";
import { AddExistingProducts } from "./AddExistingProducts";
import { ComboForm } from "./ComboForm";
import { DishForm } from "./DishForm";
import { MenuDishRow } from "./MenuDishRow";
import styles from "./MenuPage.module.css";
import { MergeCategoriesForm } from "./MergeCategoriesForm";
import { RemoveDishDialog } from "./RemoveDishDialog";
import { type MenuEditor, useMenuEditor } from "./useMenuEditor";

interface MenuPageProps {
  products: readonly Product[];
  /** Resolves once `products` holds what was stored. */
  onProductsChanged: () => Promise<void>;
  onOpenOptions: (dish: Product) => void;
  onBack: () => void;
}

/** The menu of the restaurant: its dishes and combos by category, what is sold out, and the forms behind them. */
export function MenuPage({ products, onProductsChanged, onOpenOptions, onBack }: MenuPageProps) {
  const { user } = useSession();
  const dishCategories = useMemo(
    () => withDefaultMenuCategories(listMenuCategories(products.filter(isDish))),
    [products],
  );
  const editor = useMenuEditor({ products, dishCategories, onProductsChanged });
  const { mode } = editor;
  const soldOut = useSoldOut(user.id);

  const isList = mode.kind === "LIST";
  const goBack = usePageBack(isList ? onBack : editor.goList);
  return (
    <PageContainer>
      <PageHeader
        title="Carta"
        onBack={goBack}
        backLabel={isList ? "Volver al salón" : "Volver a la carta"}
        actions={isList && <MenuActions editor={editor} />}
      />
      {mode.kind === "DISH" && (
        <DishForm
          key={mode.product?.id ?? "new"}
          dish={mode.product}
          categories={dishCategories}
          editor={editor}
        />
      )}
      {mode.kind === "COMBO" && (
        <ComboForm
          key={mode.product?.id ?? "new"}
          combo={mode.product}
          products={products}
          editor={editor}
        />
      )}
      {mode.kind === "ADD" && <AddExistingProducts products={products} editor={editor} />}
      {mode.kind === "MERGE" && (
        <MergeCategoriesForm categories={listMenuCategories(products)} editor={editor} />
      )}
      {isList && editor.error && <Notice variant="danger">{editor.error}</Notice>}
      {soldOut.error && <Notice variant="danger">{soldOut.error}</Notice>}
      {isList && (
        <MenuList
          products={products}
          marked={soldOut.marked}
          editor={editor}
          onMark={soldOut.setSoldOut}
          onOpenOptions={onOpenOptions}
        />
      )}
    </PageContainer>
  );
}

const MenuActions = ({ editor }: { editor: MenuEditor }) => (
  <>
    <ActionButton
      label="Unir categorías"
      icon={Layers}
      variant="secondary"
      onClick={() => editor.open({ kind: "MERGE" })}
    />
    <ActionButton
      label="Agregar productos existentes"
      icon={FolderInput}
      variant="secondary"
      onClick={() => editor.open({ kind: "ADD" })}
    />
    <ActionButton
      label="Nuevo combo"
      icon={PackagePlus}
      variant="secondary"
      onClick={() => editor.open({ kind: "COMBO", product: null })}
    />
    <ActionButton
      label="Nuevo plato"
      icon={Plus}
      onClick={() => editor.open({ kind: "DISH", product: null })}
    />
  </>
);

interface MenuListProps {
  products: readonly Product[];
  marked: ReadonlySet<SoldOutKey>;
  editor: MenuEditor;
  onMark: (key: SoldOutKey, soldOut: boolean) => void;
  onOpenOptions: (dish: Product) => void;
}

function MenuList({ products, marked, editor, onMark, onOpenOptions }: MenuListProps) {
  const { search, setSearch, lastId } = editor;
  const [removed, setRemoved] = useState<Product | null>(null);
  const place = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    place.current?.scrollIntoView({ block: "center" });
  }, []);
  const wanted = useDeferredValue(search);
  const groups = useMemo(() => groupMenuItemsByCategory(products, wanted), [products, wanted]);
  const productsById = useMemo(
    () => new Map(products.map((product) => [product.id, product])),
    [products],
  );
  return (
    <>
      <search ref={lastId ? undefined : place}>
        <SearchInput
          value={search}
          onChange={setSearch}
          placeholder="Buscar plato por nombre o categoría"
        />
      </search>
      {groups.length === 0 &&
        (wanted.trim() ? (
          <EmptyState icon={UtensilsCrossed} title="Ningún plato coincide con la búsqueda" />
        ) : (
          <EmptyState
            icon={UtensilsCrossed}
            title="Aún no hay platos en la carta"
            description="Crea un plato nuevo o agrega productos que ya tengas creados."
          />
        ))}
      {groups.map((group) => (
        <MenuGroupCard
          key={group.category}
          group={group}
          productsById={productsById}
          marked={marked}
          lastId={lastId}
          place={place}
          onMark={onMark}
          onEdit={(product) => editor.open({ kind: product.combo ? "COMBO" : "DISH", product })}
          onOpenOptions={onOpenOptions}
          onRemove={setRemoved}
        />
      ))}
      {removed && (
        <RemoveDishDialog
          dish={removed}
          products={products}
          onRemove={editor.removeFromMenu}
          onClose={() => setRemoved(null)}
        />
      )}
    </>
  );
}

interface MenuGroupCardProps {
  group: MenuGroup;
  productsById: ReadonlyMap<ProductId, Product>;
  marked: ReadonlySet<SoldOutKey>;
  lastId: ProductId | null;
  place: RefObject<HTMLElement | null>;
  onMark: (key: SoldOutKey, soldOut: boolean) => void;
  onEdit: (product: Product) => void;
  onOpenOptions: (dish: Product) => void;
  onRemove: (dish: Product) => void;
}

const MenuGroupCard = ({ group, lastId, place, ...row }: MenuGroupCardProps) => (
  <SectionCard title={group.category} noPadding>
    <ul aria-label={group.category} className={styles.dishes}>
      {group.items.map((dish) => (
        <MenuDishRow
          key={dish.id}
          dish={dish}
          place={dish.id === lastId ? place : undefined}
          {...row}
        />
      ))}
    </ul>
  </SectionCard>
);
