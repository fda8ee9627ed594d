import { ChefHat, Plus } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SectionCard } from "#app/widgets/SectionCard";
import { usePageBack } from "#app/widgets/usePageBack";
import type { Product } from "#core/db/records/product";
import type { Station } from "#core/db/records/salon";
import { generateUuid } from "#core/uuid";
import { useKitchenConfig } from "../kitchen/useKitchenConfig";
import { ConfigList } from "./ConfigList";
import { stationDetail } from "./configFormRules";
import { KitchenDeliveryChooser } from "./KitchenDeliveryChooser";
import { type kitchenDeliveryPatch, usesKitchenStations } from "./kitchenDeliveryRules";
import { StationForm } from "./StationForm";
import { useOfferedCategories } from "./useOfferedCategories";

interface StationsPageProps {
  products: readonly Product[];
  onSaveTenant: (changes: ReturnType<typeof kitchenDeliveryPatch>) => Promise<void>;
  onBack: () => void;
}

/** The kitchens of the restaurant, and how orders reach them. */
export function StationsPage({ products, onSaveTenant, onBack }: StationsPageProps) {
  const { store, storeId } = useSession();
  const { stations } = useKitchenConfig();
  const categories = useOfferedCategories(products);
  const [edited, setEdited] = useState<Station | null>(null);
  const goBack = usePageBack(edited ? () => setEdited(null) : onBack);
  const hasStations = usesKitchenStations(store);
  const scope = { tenantId: storeId, storeId };
  const newStation = (): Station => ({
    ...scope,
    id: generateUuid(),
    name: "",
    categories: [],
    active: true,
    updatedAt: "",
  });

  return (
    <PageContainer>
      <PageHeader
        title="Cocinas e impresoras"
        onBack={goBack}
        backLabel={edited ? "Volver a la lista" : "Volver al salón"}
        actions={
          !edited &&
          hasStations && (
            <ActionButton
              label="Nueva cocina"
              icon={Plus}
              onClick={() => setEdited(newStation())}
            />
          )
        }
      />
      {edited ? (
        <StationForm
          station={edited}
          others={stations.filter(({ id }) => id !== edited.id)}
          categories={categories}
          onSave={async (station, opened) => {
            await serviceRegistry.kitchenConfig.saveStation(scope, station, opened);
          }}
          onClose={() => setEdited(null)}
        />
      ) : (
        <>
          <KitchenDeliveryChooser onSaveTenant={onSaveTenant} />
          {hasStations && (
            <SectionCard
              title="Dónde se prepara cada categoría"
              subtitle="Cada pedido sale en la pantalla o la impresora de la cocina que prepara su categoría. Solo los platos de la Carta van a cocina; si aún no tienes carta, todo va."
            >
              {stations.length === 0 ? (
                <EmptyState
                  icon={ChefHat}
                  title="Aún no hay cocinas"
                  description="Por ejemplo: Cocina para Fondos y Entradas, Bar para Bebidas."
                />
              ) : (
                <ConfigList
                  label="Cocinas"
                  items={stations}
                  detailOf={stationDetail}
                  onEdit={setEdited}
                />
              )}
            </SectionCard>
          )}
        </>
      )}
    </PageContainer>
  );
}
