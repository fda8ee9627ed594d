/*
 * Shows the choices that are sold out, with a button to bring each back, and a search whose
 * results mark further ones. Products and the marked keys come in as props, and the search text is
 * the only state kept here. Both lists are worked out again on each render, so a tap shows its
 * effect once the parent passes a changed `marked`.
 */
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { SearchInput } from "#app/widgets/SearchInput";
import { SectionCard } from "#app/widgets/SectionCard";
import type { Product } from "#core/db/records/product";
import { searchText } from "#core/searchText";
import { markedSoldOutChoices, soldOutChoices } from "../soldOut/soldOutRules";
import type { SoldOut } from "../soldOut/useSoldOut";
import styles from "./SoldOutPanel.module.css";

interface SoldOutPanelProps {
  products: readonly Product[];
  soldOut: SoldOut;
  isReadOnly: boolean;
}

/**
 * Counts choices, not products: the cut comes after products were spread into choices and marked
 * ones were dropped. A product with three open choices takes three of the eight places.
 */
const maxResults = 8;

/** What the kitchen ran out of: nobody can order it until it is back. */
export function SoldOutPanel({ products, soldOut, isReadOnly }: SoldOutPanelProps) {
  const [search, setSearch] = useState("");
  const { marked, setSoldOut } = soldOut;
  const gone = markedSoldOutChoices(products, marked);
  // Query and product names go through the same `searchText`, so they are compared in the same
  // form. An empty result must skip the search, because `includes("")` is true for any name and
  // would list the first eight choices of the menu.
  const wanted = searchText(search);
  const found = wanted
    ? products
        .filter(({ name }) => searchText(name).includes(wanted))
        .flatMap(soldOutChoices)
        .filter(({ key }) => !marked.has(key))
        .slice(0, maxResults)
    : [];

  return (
    <section aria-label="Platos agotados">
      <SectionCard title="Platos agotados">
        <div className={styles.panel}>
          {gone.length === 0 && <p>Todos los platos están disponibles.</p>}
          <ul className={styles.choices}>
            {gone.map(({ key, label }) => (
              <li key={key} className={styles.gone}>
                <strong>{label}</strong>
                <ActionButton
                  variant="secondary"
                  label="Reactivar"
                  aria-label={`Reactivar ${label}`}
                  disabled={isReadOnly}
                  onClick={() => void setSoldOut(key, false)}
                />
              </li>
            ))}
          </ul>
          {!isReadOnly && (
            <SearchInput
              aria-label="Buscar un plato"
              placeholder="Buscar un plato para marcarlo agotado"
              value={search}
              onChange={setSearch}
            />
          )}
          {found.length > 0 && (
            <ul className={styles.choices}>
              {found.map(({ key, label }) => (
                <li key={key}>
                  <ActionButton
                    variant="secondary"
                    label={label}
                    aria-label={`Marcar ${label} como agotado`}
                    onClick={() => {
                      void setSoldOut(key, true);
                      // Emptying the text also empties `found`, which closes the result list. This
                      // doesn't wait for `setSoldOut` to finish.
                      setSearch("");
                    }}
                  />
                </li>
              ))}
            </ul>
          )}
        </div>
      </SectionCard>
    </section>
  );
}
