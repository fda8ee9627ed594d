/*
 * Chooses which configuration page to show and remembers the dish whose options were opened from
 * the menu. The current page belongs to the parent and changes through onNavigate; the dish is
 * kept here because the menu page is gone while its options are shown.
 */
import { useState } from "react";
import type { Product } from "#core/db/records/product";
import { MenuPage } from "../menu/MenuPage";
import { DishOptionsPage } from "./DishOptionsPage";
import type { kitchenDeliveryPatch } from "./kitchenDeliveryRules";
import { StationsPage } from "./StationsPage";

/** What an administrator prepares before the first guest comes. */
export type ConfigPage = "MENU" | "PLAN" | "STATIONS" | "OPTIONS";

interface MenuConfigPagesProps {
  /**
   * The floor plan is excluded by type, so a caller has to handle it before it renders this
   * component.
   */
  page: Exclude<ConfigPage, "PLAN">;
  products: readonly Product[];
  /** Resolves once `products` holds what was stored. */
  onProductsChanged: () => Promise<void>;
  onSaveTenant: (changes: ReturnType<typeof kitchenDeliveryPatch>) => Promise<void>;
  /** To another page, or back to the floor. */
  onNavigate: (page: ConfigPage | null) => void;
}

/** The pages behind "Configurar", except the floor plan. */
export function MenuConfigPages(props: MenuConfigPagesProps) {
  const { page, products, onNavigate } = props;
  const [focusedDish, setFocusedDish] = useState<Product | null>(null);

  if (page === "MENU") {
    return (
      <MenuPage
        products={products}
        onProductsChanged={props.onProductsChanged}
        onOpenOptions={(dish) => {
          // Set together with the navigation, so the options page opens already narrowed to this
          // dish.
          setFocusedDish(dish);
          onNavigate("OPTIONS");
        }}
        onBack={() => onNavigate(null)}
      />
    );
  }
  if (page === "STATIONS") {
    return (
      <StationsPage
        products={products}
        onSaveTenant={props.onSaveTenant}
        onBack={() => onNavigate(null)}
      />
    );
  }
  // Just "OPTIONS" is left at this point. The key gives each dish a fresh page, so a form left
  // open for one dish doesn't carry over to another.
  return (
    <DishOptionsPage
      key={focusedDish?.id}
      products={products}
      focusedDish={focusedDish}
      onBack={() => {
        // Forgotten on leaving, so that the options page opened later without a dish shows all
        // groups.
        setFocusedDish(null);
        // Still the dish of this render, as setting the state doesn't change the constant: whoever
        // came from the menu returns there, and the others return to the floor.
        onNavigate(focusedDish ? "MENU" : null);
      }}
    />
  );
}
