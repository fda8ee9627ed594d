import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { compareTexts } from "#catalog/nameRules";

/** The store's recipes by their names, and what was made of them, the newest first. Undefined while they load. */
export function useWorkshop() {
  const { storeId } = useSession();
  return useLiveQuery(async () => {
    const { inventory } = serviceRegistry;
    const recipes = await inventory.getRecipes(storeId);
    return {
      recipes: recipes.sort((a, b) => compareTexts(a.productName, b.productName)),
      runs: await inventory.getProductionRuns(storeId),
    };
  }, [storeId]);
}
