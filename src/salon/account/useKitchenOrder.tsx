import { useLiveQuery } from "dexie-react-hooks";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { lookForNews } from "#app/sync/lookForNews";
import { useAction } from "#app/widgets/useAction";
import type { ProductId, UserId } from "#core/db/records/ids";
import type { OrderLine, Station } from "#core/db/records/salon";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { usesKitchenStations } from "../config/kitchenDeliveryRules";
import { linesForKitchen } from "../kitchen/kitchenTicketRules";
import type { Actor } from "../orders/openOrderRules";
import { isSentToKitchen } from "../orders/orderLineRules";
import type { Delivery } from "../printing/kitchenPrintService";
import { ReprintChooser } from "../printing/ReprintChooser";
import { useComanda } from "../printing/useComanda";
import { orderSendGroups, sendNumber, wasCooked } from "./sendGroupRules";
import type { OpenOrderState } from "./useOpenOrder";

interface KitchenOrderOptions {
  account: OpenOrderState;
  label: string;
  waiterName: string | undefined;
  productNames: ReadonlyMap<ProductId, string>;
  stations: readonly Station[];
}

/** A failure is told with its reason, and a button to try again. */
const deliveryNotices: Readonly<Record<Delivery, string | null>> = {
  ARRIVED: "La comanda salió en cocina",
  WAITING: "Esperando que cocina reciba la comanda...",
  FAILED: null,
};

/** What the kitchens are told of an account: by their displays and printers, or by one paper of this device. */
export function useKitchenOrder(options: KitchenOrderOptions) {
  const { account, label } = options;
  const { order, pending, allLines, storeOrder } = account;
  const { store, storeId } = useSession();
  const { openOrders, kitchenTickets, kitchenPrinting } = serviceRegistry;
  const scope = { tenantId: storeId, storeId };
  const hasStations = usesKitchenStations(store);
  const stations = hasStations ? options.stations : [];
  const comanda = useComanda({ ...options, order });
  const [wasSent, setWasSent] = useState(false);
  const [isReprinting, setIsReprinting] = useState(false);
  const orderId = order?.id;
  const delivery = useLiveQuery(async () => {
    if (!wasSent || !orderId) return undefined;
    return kitchenPrinting.getDelivery({ tenantId: storeId, storeId }, orderId);
  }, [wasSent, storeId, orderId]);
  const waiting = linesForKitchen(pending);
  const cooked = pending.filter(wasCooked);

  const messageOf = (actor: Actor) => ({
    ...actor,
    stations,
    label,
    deviceId: activeDeviceIdentity().deviceId,
  });

  async function send(): Promise<void> {
    if (hasStations && !stations.some(({ active }) => active)) {
      throw new Error(
        "No hay cocinas configuradas. El administrador debe crear una en Configurar, Cocinas e impresoras.",
      );
    }
    const { sentAt, lines } = await storeOrder(async (id, actor) => {
      const sent = await kitchenTickets.sendToKitchen(scope, id, messageOf(actor));
      return { sentAt: actor.now, lines: sent.lines };
    });
    if (hasStations) {
      setWasSent(true);
      kitchenPrinting.wake();
    } else {
      const news = lines.filter((line) => line.sentAt === sentAt);
      void comanda.print(news, { round: sendNumber(lines, sentAt) });
    }
  }
  const sending = useAction(async () => {
    await lookForNews(); // somebody else may have sent the same dishes a moment ago
    await account.attempt(send);
  });

  return {
    waiting,
    send: sending.run,
    isSending: sending.isRunning,
    /** Not while a dish waits that nobody has sent. */
    notice: comanda.isPrinting
      ? "Imprimiendo la comanda..."
      : delivery && waiting.length === 0 && deliveryNotices[delivery],
    hasArrived: delivery === "ARRIVED",

    /** Nobody sends what is paid already: what waits goes now. Without a kitchen it is paid all the same. */
    async sendBeforeCharge(): Promise<void> {
      if (waiting.length > 0) await account.attempt(send);
    },

    async voidLine(line: OrderLine, reason: string, authorizedBy: UserId): Promise<void> {
      if (!isSentToKitchen(line)) {
        await storeOrder((_id, { actorId: by, now: at }) =>
          openOrders.voidLine(scope, line.id, { reason, by, at, authorizedBy }),
        );
        return;
      }
      await storeOrder((_id, actor) =>
        kitchenTickets.voidSentLine(scope, line.id, { ...messageOf(actor), reason, authorizedBy }),
      );
      if (hasStations) kitchenPrinting.wake();
      else void comanda.print([{ ...line, voidReason: reason }], { isVoid: true });
    },

    async voidAccount(reason: string, authorizedBy: UserId): Promise<void> {
      await storeOrder((id, actor) =>
        kitchenTickets.voidOrderWithSent(scope, id, { ...messageOf(actor), reason, authorizedBy }),
      );
      const voided = cooked.map((line) => ({ ...line, voidReason: reason }));
      if (hasStations) kitchenPrinting.wake();
      else void comanda.print(voided, { isVoid: true });
    },

    reprint: cooked.length > 0 ? () => setIsReprinting(true) : undefined,
    afterPaper: comanda.afterPaper,
    dialogs: (
      <>
        {comanda.dialog}
        {isReprinting && (
          <ReprintChooser
            sends={orderSendGroups(cooked, allLines)}
            wentToKitchens={hasStations}
            onChoose={(choice) => {
              setIsReprinting(false);
              if (choice === "ALL") void comanda.print(cooked, { isReprint: true });
              else {
                const round = choice.number ?? undefined;
                void comanda.print(choice.lines, { isReprint: true, round });
              }
            }}
            onClose={() => setIsReprinting(false)}
          />
        )}
      </>
    ),
  };
}

export type KitchenOrder = ReturnType<typeof useKitchenOrder>;
