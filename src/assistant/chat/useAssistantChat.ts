/*
 * Keeps the messages of one conversation and gets an answer to each question. `sendMessage` adds
 * the question, then `answerTo` waits until all sales are loaded, builds the context from the
 * newest view and asks the server. When no usable reply comes back, the answer is worked out
 * locally from the same context.
 */
import { useEffect, useRef, useState } from "react";
import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { listedStoreName } from "#app/widgets/displayNameRules";
import type { Tenant } from "#core/db/records/tenant";
import { generateUuid } from "#core/uuid";
import { systemInstruction } from "../context/assistantInstructionRules";
import { buildAssistantContext, type StoreSources } from "../context/buildAssistantContext";
import { offlineAssistantAnswer } from "../context/offlineAnswerRules";
import { type AssistantHistoryEntry, requestAssistantReply } from "../requestAssistantReply";
import { readReply } from "./replyRules";

export interface AssistantMessage extends AssistantHistoryEntry {
  readonly id: string;
}

/** What the frame holds of the store. */
export type StoreView = Omit<
  StoreSources,
  "store" | "storeName" | "otherStores" | "salesGoals" | "serviceOrders"
> & {
  readonly hasAllSales: boolean;
};

const rememberedMessages = 6;

/** A conversation about the store. It lasts as long as whoever shows it, and is stored nowhere. */
export function useAssistantChat(view: StoreView) {
  const { store, stores } = useSession();
  const [messages, setMessages] = useState<readonly AssistantMessage[]>([]);
  const [isTyping, setIsTyping] = useState(false);
  // `answerTo` may wait across several renders, and its own `view` would be out of date by then.
  // The ref gives it the view of the latest render.
  const latestView = useRef(view);
  useEffect(() => {
    latestView.current = view;
  });
  const allSales = useArrival(view.hasAllSales);

  const add = (role: AssistantMessage["role"], content: string) =>
    setMessages((shown) => [...shown, { id: generateUuid(), role, content }]);

  async function answerTo(question: string, history: readonly AssistantHistoryEntry[]) {
    // Without this wait, a question asked early would be answered from part of the sales.
    await allSales;
    if (!store) throw new TypeError("There is no store to ask about.");
    const { salesGoals, serviceOrders } = serviceRegistry;
    const group = storeGroupOf(store.id, stores);
    const nameOf = (listed: Tenant) => listedStoreName(listed, group, "Tienda");
    const sources = {
      ...latestView.current,
      ...{ store, salesGoals, serviceOrders },
      storeName: nameOf(store),
      otherStores: group.filter(({ id }) => id !== store.id).map(nameOf),
    };
    const context = await buildAssistantContext(sources);
    const instruction = systemInstruction(context);
    // A failed request becomes null and so leads to the offline answer instead of an error.
    const response = await requestAssistantReply(store.id, question, instruction, history).catch(
      () => null, // no connection
    );
    return readReply(response?.body) ?? offlineAssistantAnswer(question, context);
  }

  return {
    messages,
    isTyping,
    async sendMessage(text: string): Promise<void> {
      const question = text.trim();
      if (!question || isTyping) return;
      // Taken before the question is added, since that is passed separately. Of eight messages the
      // last six go along, without their ids.
      const history = messages
        .slice(-rememberedMessages)
        .map(({ role, content }) => ({ role, content }));
      add("user", question);
      setIsTyping(true);
      try {
        add("ai", await answerTo(question, history));
      } finally {
        // Also runs when `answerTo` throws, or the chat would stay blocked by `isTyping`.
        setIsTyping(false);
      }
    },
    clearMessages: () => setMessages([]),
  };
}

/** Resolves once it is here. */
function useArrival(isHere: boolean): Promise<void> {
  // Made once per mount, so each caller waits for the same promise. Once resolved it stays so,
  // even if `isHere` turns false again.
  const [arrival] = useState(() => {
    let announce = () => {};
    const promise = new Promise<void>((resolve) => {
      announce = resolve;
    });
    return { promise, announce };
  });
  useEffect(() => {
    if (isHere) arrival.announce();
  }, [isHere, arrival]);
  return arrival.promise;
}
