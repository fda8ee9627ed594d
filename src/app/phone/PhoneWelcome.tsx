/*
 * Shows a short series of slides over the app until the person finishes or skips it. A mark in
 * localStorage, read at mount, decides whether anything is drawn; component state then holds the
 * slide's index and whether it was dismissed. Each way out runs through the same `finish`, which
 * writes the mark and hides the overlay.
 */
import { Monitor, PackageCheck, Smartphone } from "lucide-react";
import { useId, useState } from "react";
import { cajaBlockedText, cajaBlockedTitle } from "#access/terminals/cajaBlockedRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { Overlay } from "#app/widgets/Overlay";
import { writeStored } from "#core/device/browserStorage";
import styles from "./PhoneWelcome.module.css";

/**
 * A fixed description handed to the shared text rules when the module loads, so the slide's words
 * don't depend on the state of the device in hand.
 */
const aPhone = {
  isPhone: true,
  isWaiterDevice: false,
  canSelfApprove: false,
  canSendNotice: false,
  isNoticeSent: false,
};

const slides = [
  {
    icon: Smartphone,
    title: "Tu negocio en el teléfono",
    text: "Revisa las ventas del día, el stock, las aprobaciones y los clientes según los permisos de tu cuenta. Si se va el internet, sigue funcionando y se sincroniza al volver.",
  },
  { icon: Monitor, title: cajaBlockedTitle(aPhone), text: cajaBlockedText(aPhone) },
  {
    icon: PackageCheck,
    title: "Recibe mercadería",
    text: "Cuando llegue un pedido, escanea la factura del proveedor o regístralo desde Recepción: tú revisas todo y el stock se actualiza al instante.",
  },
];

/** What a phone is for, shown once to each person in each store. */
export function PhoneWelcome() {
  const { user, storeId } = useSession();
  // With both ids in the key, a second person on the same phone, or the same person in another
  // store, sees the slides again. A changed key format would no longer find the marks already
  // written.
  const storageKey = `zelto_phone_welcome:${storeId}:${user.id}`; // already saved on devices
  const [wasSeen, setWasSeen] = useState(() => isNoted(storageKey));
  const [index, setIndex] = useState(0);
  const titleId = useId();
  const slide = slides[index];
  // Must stay below the hooks, which have to run in the same order on each render. The check of
  // `slide` also covers an index outside the list.
  if (wasSeen || !slide) return null;

  const { icon: Icon, title, text } = slide;
  const isLast = index === slides.length - 1;
  // The state hides the overlay now; the stored mark keeps it away at later mounts.
  function finish() {
    writeStored("localStorage", storageKey, "1");
    setWasSeen(true);
  }

  return (
    <Overlay labelledBy={titleId} onClose={finish} ignoresClicksBeside className={styles.welcome}>
      <div className={styles.page}>
        <button type="button" className={styles.skip} onClick={finish}>
          Omitir
        </button>
        <div className={styles.slide}>
          <span className={styles.icon}>
            <Icon size={48} />
          </span>
          <h2 id={titleId}>{title}</h2>
          <p>{text}</p>
        </div>
        <p aria-live="polite" className={styles.progress}>
          {index + 1} de {slides.length}
        </p>
        <ActionButton
          label={isLast ? "Empezar" : "Siguiente"}
          size="lg"
          onClick={() => (isLast ? finish() : setIndex(index + 1))}
        />
      </div>
    </Overlay>
  );
}

/** Where nothing can be kept it would come back every time: it then counts as seen. */
function isNoted(key: string): boolean {
  // Reading the `localStorage` property can itself throw where the browser blocks storage, so it
  // belongs inside the `try` along with `getItem`.
  try {
    return localStorage.getItem(key) === "1";
  } catch {
    return true;
  }
}
