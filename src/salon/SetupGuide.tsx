import { CircleCheck } from "lucide-react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { classNames } from "#app/widgets/classNames";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { Product } from "#core/db/records/product";
import { usesKitchenStations } from "./config/kitchenDeliveryRules";
import type { ConfigPage } from "./config/MenuConfigPages";
import styles from "./SetupGuide.module.css";

interface SetupGuideProps {
  hasTables: boolean;
  products: readonly Product[];
  onOpen: (page: ConfigPage) => void;
}

/** What a new restaurant still lacks before its first guest. */
export function SetupGuide({ hasTables, products, onOpen }: SetupGuideProps) {
  const { store, storeId } = useSession();
  const kitchens = useLiveQuery(
    () => serviceRegistry.kitchenConfig.getConfig({ tenantId: storeId, storeId }),
    [storeId],
  );
  if (!kitchens) return null;

  const steps = [
    {
      page: "PLAN",
      title: "Arma tus mesas",
      hint: "Zonas, mesas y sillas del local",
      isDone: hasTables,
    },
    {
      page: "MENU",
      title: "Crea la carta",
      hint: "Platos, precios y categorías",
      isDone: products.some(({ isMenuItem }) => isMenuItem),
    },
    {
      page: "STATIONS",
      title: "Indica dónde se prepara",
      hint: "Cocina para los fondos, bar para las bebidas",
      isDone: kitchens.stations.length > 0 || !usesKitchenStations(store),
    },
  ] as const;
  const doneCount = steps.filter(({ isDone }) => isDone).length;
  if (doneCount === steps.length) return null;

  return (
    <section aria-label="Guía de inicio" className={styles.guide}>
      <h2>Para empezar: {doneCount} de 3 listos</h2>
      <ol className={styles.steps}>
        {steps.map(({ page, title, hint, isDone }, index) => (
          <li key={page}>
            <button
              type="button"
              aria-label={`${index + 1}. ${title}${isDone ? ", listo" : ""}`}
              className={classNames(styles.step, isDone && styles.done)}
              onClick={() => onOpen(page)}
            >
              <span className={styles.number}>
                {isDone ? <CircleCheck size={20} /> : index + 1}
              </span>
              <span>
                <strong className={styles.title}>{title}</strong>
                <span className={styles.hint}>{hint}</span>
              </span>
            </button>
          </li>
        ))}
      </ol>
    </section>
  );
}
