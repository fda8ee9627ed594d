import { TriangleAlert, X } from "lucide-react";
import { useEffect, useState } from "react";
import { isWaiterPage } from "#app/host/nativeHost";
import { useFormFactor } from "#app/widgets/formFactor";
import { IconButton } from "#app/widgets/IconButton";
import { requestPersistentStorage } from "./persistentStorage";
import styles from "./StorageWarning.module.css";

/**
 * Warns when the browser may clear this device's records, which can hold what no one else has yet: sales, and on a waiter's
 * phone dishes. Other phones make none of both.
 */
export function StorageWarning() {
  const isPhone = useFormFactor().formFactor === "PHONE";
  const [isShown, setIsShown] = useState(false);

  useEffect(() => {
    let isMounted = true;
    void requestPersistentStorage().then((protection) => {
      if (isMounted) setIsShown(protection === "denied");
    });
    return () => {
      isMounted = false;
    };
  }, []);

  if (!isShown || (isPhone && !isWaiterPage())) return null;
  return (
    <div role="alert" className={styles.warning}>
      <TriangleAlert size={20} />
      {isWaiterPage() ? (
        <p>
          Si este celular borra sus datos, se pierden los platos que no se enviaron. Agrégalo a la
          pantalla de inicio.
        </p>
      ) : (
        <p>
          <strong>Almacenamiento no protegido en este equipo.</strong> Si el disco se llena, el
          navegador podría borrar ventas que aún no se subieron a la nube. Instale Zelto como
          aplicación o permita el almacenamiento persistente en la configuración del navegador.
        </p>
      )}
      <IconButton icon={X} label="Cerrar aviso" onClick={() => setIsShown(false)} />
    </div>
  );
}
