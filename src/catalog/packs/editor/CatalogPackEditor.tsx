/*
 * Shows one pack at a time with its counts, filters and product cards, and lets the user switch
 * pack, add items and pass verified codes to a business. usePackItems holds the loaded items and
 * the operations on them; this component keeps only the query, the length of the visible list and
 * whether the add form is open. Each render filters the loaded items and cuts the result to the
 * limit, so a search needs no new read. Until items arrive, counts and filters work on an empty
 * list, with a loading sign or a failure and its retry below.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { FailedState } from "#app/widgets/FailedState";
import { FilterChip } from "#app/widgets/FilterChip";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { Loading } from "#app/widgets/Loading";
import { SearchInput } from "#app/widgets/SearchInput";
import { SelectField } from "#app/widgets/SelectField";
import type { Tenant } from "#core/db/records/tenant";
import { catalogPackStats, catalogPacks, filterPackItems, packFilters } from "../catalogPackRules";
import { AddPackItemForm } from "./AddPackItemForm";
import { ApplyPackBarcodesPanel } from "./ApplyPackBarcodesPanel";
import styles from "./CatalogPackEditor.module.css";
import { PackItemCard } from "./PackItemCard";
import { categoriesOf } from "./packEditorRules";
import { usePackItems } from "./usePackItems";

/**
 * Cards shown at first, and added by each click on the button for more: with 100 matches the list
 * shows 48, then 96, then all 100, and the button goes away.
 */
const pageSize = 48;
/**
 * The filter starts at the first entry of packFilters; ALL is used only if that list has no
 * entries.
 */
const everything = { search: "", category: "", filter: packFilters[0]?.id ?? "ALL" } as const;

interface Query {
  readonly search: string;
  /** Empty: all of them. */
  readonly category: string;
  /**
   * The type comes from packFilters itself, so there is no second list of ids to keep in step.
   */
  readonly filter: (typeof packFilters)[number]["id"];
}

/** Where the platform keeps its lists of typical products, one for each trade. */
export function CatalogPackEditor({ businesses }: { businesses: readonly Tenant[] }) {
  const actions = usePackItems();
  const { pack, items, loadError } = actions;
  const [isAdding, setIsAdding] = useState(false);
  const [query, setQuery] = useState<Query>(everything);
  const [limit, setLimit] = useState(pageSize);
  // Counted over the whole pack, not over what the query finds. The codes panel takes its verified
  // count from here, so searching doesn't change that number.
  const stats = catalogPackStats(items ?? []);
  const found = filterPackItems(items ?? [], query);

  // Merges the changes into the query of the current render, so changes that belong together must
  // go in one call: of two calls in the same handler, the second would undo the first.
  function ask(changes: Partial<Query>) {
    setQuery({ ...query, ...changes });
    // A new query starts again at the first 48; otherwise a list opened up to 144 cards would stay
    // that long for the next search.
    setLimit(pageSize);
  }

  return (
    <>
      <div className={styles.chips}>
        <span>Giro</span>
        {catalogPacks.map(({ id, label, description }) => (
          <span key={id} title={description}>
            <FilterChip
              label={label}
              isActive={id === pack}
              onClick={() => {
                // The chosen category belongs to the pack being left and may not exist in the next
                // one, which would then look empty. The search text and the filter are kept.
                ask({ category: "" });
                actions.select(id);
              }}
            />
          </span>
        ))}
        <ActionButton
          label="Agregar producto"
          icon={Plus}
          variant="secondary"
          aria-expanded={isAdding}
          onClick={() => setIsAdding(!isAdding)}
        />
      </div>
      {isAdding && <AddPackItemForm onAdd={actions.add} />}
      <KpiBand isUnread={!items}>
        <KpiCard label="Productos" value={stats.total} />
        <KpiCard label="Con foto" value={`${stats.withImage} de ${stats.total}`} />
        <KpiCard label="Codigo verificado" value={`${stats.verified} de ${stats.total}`} />
        <KpiCard label="Sugerencias por revisar" value={stats.pendingSuggestions} />
      </KpiBand>
      <div className={styles.filters}>
        <SearchInput
          value={query.search}
          onChange={(search) => ask({ search })}
          placeholder="Buscar por nombre o codigo"
          aria-label="Buscar en el catalogo base"
        />
        <SelectField
          label="Categoria"
          isLabelHidden
          options={[
            { value: "", label: "Todas las categorias" },
            ...categoriesOf(items ?? []).map((category) => ({ value: category, label: category })),
          ]}
          value={query.category}
          onChange={(category) => ask({ category })}
        />
        <div className={styles.chips}>
          {packFilters.map(({ id, label }) => (
            <FilterChip
              key={id}
              label={label}
              isActive={id === query.filter}
              onClick={() => ask({ filter: id })}
            />
          ))}
        </div>
      </div>
      <ApplyPackBarcodesPanel
        key={pack}
        businesses={businesses}
        pack={pack}
        verifiedCount={stats.verified}
      />
      {loadError && (
        <FailedState
          title="No se pudo abrir el catálogo base"
          description={loadError}
          actionLabel="Reintentar"
          onAction={() => actions.select(pack)}
        />
      )}
      {!items && !loadError && <Loading label="Bajando el catalogo base..." />}
      {items && (
        <>
          <p className={styles.detail}>
            {`${found.length} productos. Toque un producto para editar sus valores, su foto o eliminarlo; tambien puede pegar la foto con Ctrl+V sobre la tarjeta.`}
          </p>
          <div className={styles.cards}>
            {found.slice(0, limit).map((item) => (
              <PackItemCard key={item.id} item={item} actions={actions} />
            ))}
          </div>
          {found.length > limit && (
            <ActionButton
              label="Ver mas productos"
              variant="secondary"
              onClick={() => setLimit(limit + pageSize)}
            />
          )}
        </>
      )}
    </>
  );
}
