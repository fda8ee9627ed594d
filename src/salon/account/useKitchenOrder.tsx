import { ChefHat } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { lookForNews } from "#app/sync/lookForNews";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { errorMessage } from "#app/widgets/errorMessage";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { useNow } from "#app/widgets/useNow";
import type { ProductId, UserId } from "#core/db/records/ids";
import type { OrderLine } from "#core/db/records/salon";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { isWaiterDevice } from "#core/device/deviceState";
import { isDirectPrintAvailable } from "#documents/printers/directPrinting";
import { usesKitchenStations } from "../config/kitchenDeliveryRules";
import { forgottenLines, linesForKitchen } from "../kitchen/kitchenTicketRules";
import type { ToldDishes } from "../kitchen/kitchenTicketService";
import type { Actor } from "../orders/openOrderRules";
import { lineNameWithPackaging, orderedProductName } from "../orders/orderCartRules";
import { activeLines, isSentToKitchen } from "../orders/orderLineRules";
import type { ComandaPaper } from "../printing/comandaPapers";
import type { Delivery } from "../printing/kitchenPrintService";
import { ReprintChooser } from "../printing/ReprintChooser";
import { useComanda } from "../printing/useComanda";
import { isLineSoldOut, type SoldOutKey, soldOutProductIds } from "../soldOut/soldOutRules";
import { inOrderOfEntry, type Menu } from "./orderEntryRules";
import { orderSendGroups, sendNumber, wasCooked } from "./sendGroupRules";
import type { OpenOrderState } from "./useOpenOrder";

interface KitchenOrderOptions {
  account: OpenOrderState;
  label: string;
  waiterName: string | undefined;
  productNames: ReadonlyMap<ProductId, string>;
  menu: Menu;
  soldOutIds: ReadonlySet<SoldOutKey>;
}

/** Dishes that are in the way of what somebody wants. */
interface DishQuestion {
  readonly title: string;
  readonly problem: string;
  readonly lines: readonly OrderLine[];
  readonly advice: string;
  readonly confirmLabel: string;
  readonly goOn: () => unknown;
}

const forgottenTexts = {
  BILL: {
    advice: "Envíalo o quítalo antes: lo que sale en la precuenta solo lo quita un supervisor.",
    confirmLabel: "Ver precuenta igual",
  },
  CHARGE: {
    advice: "Envíalo o quítalo antes: si no, se paga y recién entonces va a cocina.",
    confirmLabel: "Cobrar igual",
  },
} as const;

/** A failure is told with its reason, and a button to try again. */
const deliveryNotices: Readonly<Record<Delivery, string | null>> = {
  ARRIVED: "La comanda salió en cocina",
  WAITING: "Esperando que cocina reciba la comanda...",
  FAILED: null,
};

/** What the kitchens are told of an account: by their displays and printers, or by one paper of this device. */
export function useKitchenOrder(options: KitchenOrderOptions) {
  const { account, label, menu, productNames } = options;
  const { order, pending, allLines, storeOrder } = account;
  const { store, storeId } = useSession();
  const { openOrders, kitchenTickets, kitchenPrinting, soldOut } = serviceRegistry;
  const scope = { tenantId: storeId, storeId };
  const hasStations = usesKitchenStations(store);
  const forTill = isWaiterDevice() && !isDirectPrintAvailable();
  const getsTickets = hasStations || forTill;
  const stations = hasStations ? menu.stations : [];
  const comanda = useComanda(options);
  const [wasSent, setWasSent] = useState(false);
  const [isReprinting, setIsReprinting] = useState(false);
  const [unsentReason, setUnsentReason] = useState<string | null>(null);
  const [question, setQuestion] = useState<DishQuestion | null>(null);
  const orderId = order?.id;
  // That no till prints what a phone sent is told by the time alone.
  const now = useNow(forTill ? 5_000 : 3_600_000);
  const told = allLines
    .filter(isSentToKitchen)
    .map(({ id, voidedAt = "" }) => id + voidedAt)
    .join();
  const known = useLiveQuery(async () => {
    if (!getsTickets || !orderId) return undefined;
    const scope = { tenantId: storeId, storeId };
    return { told, delivery: await kitchenPrinting.getDelivery(scope, orderId) };
  }, [getsTickets, storeId, orderId, told, now]);
  // Whoever comes back to the account, or loads the page anew, still waits for what he sent before.
  if (known && known.delivery !== "ARRIVED" && !wasSent) setWasSent(true);
  // That the last dishes have arrived says nothing of those that were sent since.
  const delivery = known && (known.told === told ? known.delivery : "WAITING");
  const waiting = linesForKitchen(pending);
  const soldOutLines = (marked: ReadonlySet<SoldOutKey>) =>
    waiting.filter((line) => isLineSoldOut(line, menu.productsById, marked));
  /** Also what was paid: its paper can be lost. */
  const paid = activeLines(allLines).filter(({ saleId }) => saleId);
  const cooked = inOrderOfEntry([...pending, ...paid].filter(wasCooked), allLines);

  const messageOf = (actor: Actor) => ({
    ...actor,
    stations,
    label,
    deviceId: activeDeviceIdentity().deviceId,
    forTill,
    writePaper: getsTickets
      ? undefined
      : ({ allLines: stored, ...told }: ToldDishes) =>
          comanda.write({
            ...told,
            round: told.isVoid ? undefined : sendNumber(stored, actor.now),
          }),
  });

  /** What was just stored reaches the kitchens: as their tickets, or on this paper. */
  function deliver({ paper }: { readonly paper: ComandaPaper | null }) {
    if (paper) void comanda.print(paper);
    else if (hasStations) kitchenPrinting.wake();
  }

  async function send(): Promise<void> {
    if (hasStations && !stations.some(({ active }) => active)) {
      throw new Error(
        "No hay cocinas configuradas. El administrador debe crear una en Configurar, Cocinas e impresoras.",
      );
    }
    deliver(
      await storeOrder((id, actor) => kitchenTickets.sendToKitchen(scope, id, messageOf(actor))),
    );
    setWasSent(getsTickets);
  }
  const sending = useAction(async () => {
    await lookForNews(); // somebody else may have sent the same dishes a moment ago
    await unlessSoldOut("Enviar igual", () => account.attempt(send));
  });
  const goingOn = useAction(async () => {
    await question?.goOn();
    setQuestion((current) => (current === question ? null : current)); // it can lead to another one
  });

  /** Asks first when the kitchen has run out of something that it wasn't told yet. */
  async function unlessSoldOut(confirmLabel: string, goOn: () => unknown): Promise<void> {
    const marks = await soldOut.list(scope).catch(() => []);
    const lines = soldOutLines(soldOutProductIds(marks));
    if (lines.length === 0) {
      await goOn();
      return;
    }
    setQuestion({
      title: "Cocina ya no lo tiene",
      problem: "Se agotó",
      lines,
      advice: "Quítalo de la cuenta, o pregunta en cocina antes de seguir.",
      confirmLabel,
      goOn,
    });
  }

  /** Asks first when guests would be billed for what no kitchen was told. */
  async function unlessForgotten(
    wanted: keyof typeof forgottenTexts,
    goOn: () => unknown,
  ): Promise<void> {
    const lines = order ? forgottenLines(order, await account.loadPending()) : [];
    if (lines.length === 0) {
      await goOn();
      return;
    }
    setQuestion({
      title: "Falta enviar a cocina",
      problem: "Cocina aún no recibe",
      lines,
      ...forgottenTexts[wanted],
      goOn,
    });
  }

  return {
    waiting,
    /** Of what waits, what the kitchen can't serve any more. */
    soldOutLines: soldOutLines(options.soldOutIds),
    unlessSoldOut,
    unlessForgotten,
    send: sending.run,
    isSending: sending.isRunning,
    /** Not while a dish waits that nobody has sent. */
    notice: comanda.isPrinting
      ? "Imprimiendo la comanda..."
      : delivery && wasSent && waiting.length === 0 && deliveryNotices[delivery],
    hasArrived: delivery === "ARRIVED",

    /** Nobody sends what is paid already: what waits goes now. Without a kitchen it is paid all the same. */
    async sendBeforeCharge(): Promise<void> {
      setUnsentReason(null);
      try {
        if (!orderId) return;
        // Another device may have sent it, or ordered more, since this screen was drawn.
        const { lines } = await openOrders.getOrder(scope, orderId);
        if (linesForKitchen(lines).length > 0) await send();
      } catch (cause) {
        setUnsentReason(errorMessage(cause));
      }
    },
    /** Why no kitchen knows of what was just paid, or null. */
    unsentReason,

    async voidLine(line: OrderLine, reason: string, authorizedBy: UserId): Promise<void> {
      if (!isSentToKitchen(line)) {
        await storeOrder((_id, { actorId: by, now: at }) =>
          openOrders.voidLine(scope, line.id, { reason, by, at, authorizedBy }),
        );
        return;
      }
      const message = { reason, authorizedBy };
      deliver(
        await storeOrder((_id, actor) =>
          kitchenTickets.voidSentLine(scope, line.id, { ...messageOf(actor), ...message }),
        ),
      );
    },

    async voidAccount(reason: string, authorizedBy: UserId): Promise<void> {
      const message = { reason, authorizedBy };
      deliver(
        await storeOrder((id, actor) =>
          kitchenTickets.voidOrderWithSent(scope, id, { ...messageOf(actor), ...message }),
        ),
      );
    },

    reprint: cooked.length > 0 ? () => setIsReprinting(true) : undefined,
    afterPaper: comanda.afterPaper,
    dialogs: (
      <>
        {comanda.dialog}
        {question && (
          <ConfirmDialog
            title={question.title}
            icon={ChefHat}
            confirmLabel={question.confirmLabel}
            cancelLabel="Volver"
            action={goingOn}
            onClose={() => setQuestion(null)}
          >
            <p>
              {question.problem}{" "}
              {question.lines
                .map((line) => lineNameWithPackaging(orderedProductName(line, productNames), line))
                .join(", ")}
              . {question.advice}
            </p>
          </ConfirmDialog>
        )}
        {isReprinting && (
          <ReprintChooser
            sends={orderSendGroups(cooked, allLines)}
            wentToKitchens={hasStations}
            onChoose={(choice) => {
              setIsReprinting(false);
              if (!order) return;
              const { lines, number } = choice === "ALL" ? { lines: cooked } : choice;
              const again = { order, label, lines, isReprint: true, round: number ?? undefined };
              comanda.show({ blocks: comanda.write(again) });
            }}
            onClose={() => setIsReprinting(false)}
          />
        )}
      </>
    ),
  };
}

export type KitchenOrder = ReturnType<typeof useKitchenOrder>;
