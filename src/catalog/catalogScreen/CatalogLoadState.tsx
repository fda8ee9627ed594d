import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { FailedState } from "#app/widgets/FailedState";
import { Loading } from "#app/widgets/Loading";
import type { ProductsCatalog } from "../useProductsCatalog";

interface CatalogLoadStateProps {
  branch: ProductsCatalog["branch"];
  children: ReactNode;
}

/** The list of the store on screen, once it could be read. */
export function CatalogLoadState({ branch, children }: CatalogLoadStateProps) {
  const { storeId } = useSession();
  if (branch.isLoading) return <Loading label="Cargando catálogo..." />;
  if (!branch.hasFailed) return children;
  return (
    <FailedState
      title="No se pudo leer el catálogo de esta tienda"
      description="Vuelve a tu tienda e inténtalo otra vez."
      actionLabel="Volver a Mi Tienda"
      onAction={() => branch.showStore(storeId)}
    />
  );
}
