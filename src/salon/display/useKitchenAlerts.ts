import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { StationId } from "#core/db/records/salon";
import { type BeeperState, createKitchenBeeper, type KitchenBeeper } from "./kitchenBeeper";
import { type KitchenCard, newsAmong } from "./kitchenCardRules";

interface KitchenAlertsOptions {
  readonly cards: readonly KitchenCard[];
  readonly isLoaded: boolean;
  readonly stationId: StationId | null;
  readonly isSoundOn: boolean;
}

const highlightMs = 10_000;

/** Beeps for what is new, and marks it for a while. */
export function useKitchenAlerts(options: KitchenAlertsOptions) {
  const { cards, isLoaded, stationId, isSoundOn } = options;
  const beeper = useRef<KitchenBeeper>(null);
  const [audio, setAudio] = useState<BeeperState>("unsupported");
  const known = useRef<{ stationId: StationId | null; ids: ReadonlySet<string> }>(null);
  const [fresh, setFresh] = useState<ReadonlySet<string>>(new Set());
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>());

  useEffect(() => {
    const opened = createKitchenBeeper(() => setAudio(opened.state()));
    const running = timers.current;
    beeper.current = opened;
    setAudio(opened.state());
    return () => {
      opened.close();
      for (const timer of running) clearTimeout(timer);
    };
  }, []);

  const notice = useEffectEvent(() => {
    const before = known.current;
    known.current = { stationId, ids: new Set(cards.map(({ ticket }) => ticket.id)) };
    if (!before || before.stationId !== stationId) return;
    const arrived = newsAmong(cards, before.ids);
    if (arrived.length === 0) return;
    highlight(arrived.map(({ ticket }) => ticket.id));
    if (isSoundOn) beeper.current?.beep(arrived.some(({ isVoid }) => isVoid) ? "void" : "order");
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever the cards or the kitchen change
  useEffect(() => {
    if (isLoaded) notice();
  }, [cards, isLoaded, stationId]);

  function highlight(ids: readonly string[]): void {
    setFresh((shown) => new Set([...shown, ...ids]));
    const timer = setTimeout(() => {
      timers.current.delete(timer);
      setFresh((shown) => new Set([...shown].filter((id) => !ids.includes(id))));
    }, highlightMs);
    timers.current.add(timer);
  }

  return {
    needsTap: isSoundOn && audio === "suspended",
    activate: () => void beeper.current?.resume(),
    isFresh: (ticketId: string) => fresh.has(ticketId),
  };
}
