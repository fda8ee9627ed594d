import { TriangleAlert, X } from "lucide-react";
import { useEffect, useState } from "react";
import { useFormFactor } from "#app/widgets/formFactor";
import { IconButton } from "#app/widgets/IconButton";
import { requestPersistentStorage } from "./persistentStorage";
import styles from "./StorageWarning.module.css";

/** Warns when the browser may clear this device's records, which can hold sales that no one else has yet. A phone makes none. */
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

  if (!isShown || isPhone) return null;
  return (
    <div role="alert" className={styles.warning}>
      <TriangleAlert size={20} />
      <p>
        <strong>Almacenamiento no protegido en este equipo.</strong> Si el disco se llena, el
        navegador podría borrar ventas que aún no se subieron a la nube. Instale Zelto como
        aplicación o permita el almacenamiento persistente en la configuración del navegador.
      </p>
      <IconButton icon={X} label="Cerrar aviso" onClick={() => setIsShown(false)} />
    </div>
  );
}
