import { X } from "lucide-react";
import { useEffect, useState } from "react";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import { readStored, writeStored } from "#core/device/browserStorage";

const storageKey = "zelto_counter_hint_seen";

/** What a counter order is. Told once on each device. */
export function CounterHint() {
  const [isShown, setIsShown] = useState(() => readStored("localStorage", storageKey) !== "1");
  useEffect(() => writeStored("localStorage", storageKey, "1"), []);
  if (!isShown) return null;
  return (
    <Notice action={<IconButton icon={X} label="Cerrar aviso" onClick={() => setIsShown(false)} />}>
      Se prepara en cocina y se cobra al momento.
    </Notice>
  );
}
