/*
 * Shows the modifier groups, or the form for one of them in the same place. With a focused dish
 * the list narrows to the groups that concern it, and a new group starts out attached to it.
 * Whether a group is being edited decides the view, the back label and where going back leads;
 * saving goes through the kitchen configuration service.
 */
import { ListChecks, Plus } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SectionCard } from "#app/widgets/SectionCard";
import { usePageBack } from "#app/widgets/usePageBack";
import { includesCategory } from "#catalog/categories/categoryRules";
import type { Product } from "#core/db/records/product";
import type { ModifierGroup } from "#core/db/records/salon";
import { generateUuid } from "#core/uuid";
import { useKitchenConfig } from "../kitchen/useKitchenConfig";
import { ConfigList } from "./ConfigList";
import { modifierGroupDetail } from "./configFormRules";
import { ModifierGroupForm } from "./ModifierGroupForm";
import { useOfferedCategories } from "./useOfferedCategories";

interface DishOptionsPageProps {
  products: readonly Product[];
  /** Only what is asked with this dish. */
  focusedDish: Product | null;
  onBack: () => void;
}

/** What is asked when a dish is ordered. */
export function DishOptionsPage(props: DishOptionsPageProps) {
  const { products, focusedDish, onBack } = props;
  const { storeId } = useSession();
  const { modifierGroups } = useKitchenConfig();
  const categories = useOfferedCategories(products);
  // Both the record in the form and the switch between views: null shows the list. A new group
  // lives just here until it is saved, so cancelling leaves nothing behind.
  const [edited, setEdited] = useState<ModifierGroup | null>(null);
  // Going back from the form returns to the list, and from the list it leaves the page.
  const goBack = usePageBack(edited ? () => setEdited(null) : onBack);
  const scope = { tenantId: storeId, storeId };
  // A function, so that each tap on the button gets an id of its own. A minimum of 0 and a maximum
  // of 1 make the question optional with a single answer until somebody changes them.
  const newGroup = (): ModifierGroup => ({
    ...scope,
    id: generateUuid(),
    name: "",
    options: [],
    min: 0,
    max: 1,
    categories: [],
    productIds: focusedDish ? [focusedDish.id] : [],
    active: true,
    updatedAt: "",
  });
  // A group concerns the dish if it names the dish itself or its category. One with no dishes but
  // with the category of this dish is listed; one that names just another dish is not. Inactive
  // groups stay in the list, so they can be opened and switched on again.
  const listed = focusedDish
    ? modifierGroups.filter(
        (group) =>
          group.productIds.includes(focusedDish.id) ||
          includesCategory(group.categories, focusedDish.category),
      )
    : modifierGroups;

  return (
    <PageContainer>
      <PageHeader
        title={focusedDish ? `Opciones de ${focusedDish.name}` : "Opciones de platos"}
        onBack={goBack}
        backLabel={
          edited ? "Volver a la lista" : focusedDish ? "Volver a la carta" : "Volver al salón"
        }
        actions={
          !edited && (
            <ActionButton label="Nueva opción" icon={Plus} onClick={() => setEdited(newGroup())} />
          )
        }
      />
      {edited ? (
        <ModifierGroupForm
          group={edited}
          categories={categories}
          products={products}
          onSave={async (group, opened) => {
            await serviceRegistry.kitchenConfig.saveModifierGroup(scope, group, opened);
          }}
          onClose={() => setEdited(null)}
        />
      ) : (
        <SectionCard
          title={
            focusedDish ? "Lo que se pregunta al pedir este plato" : "Lo que se pregunta al pedir"
          }
        >
          {listed.length === 0 ? (
            <EmptyState
              icon={ListChecks}
              title={
                focusedDish ? "Este plato aún no tiene opciones" : "Aún no hay opciones de platos"
              }
              description="Por ejemplo: Término de la carne, Guarnición o Extras con recargo."
            />
          ) : (
            <ConfigList
              label="Opciones"
              items={listed}
              detailOf={modifierGroupDetail}
              onEdit={setEdited}
            />
          )}
        </SectionCard>
      )}
    </PageContainer>
  );
}
