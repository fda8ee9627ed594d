import { useEffect, useEffectEvent } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useComandaQueue } from "./useComandaQueue";

/** Comandas whose page died before anybody had printed or closed them: no kitchen knows of these dishes. */
export function LeftComandas() {
  const { storeId } = useSession();
  const queue = useComandaQueue();
  const show = useEffectEvent(queue.show);
  useEffect(() => {
    let isOver = false;
    const now = new Date().toISOString();
    serviceRegistry.comandaPapers.getLeft(storeId, now).then(
      (papers) => isOver || show(papers.map((paper) => ({ ...paper, comesByItself: true }))),
      (error: unknown) => console.error("[comandas]", error),
    );
    return () => {
      isOver = true;
    };
  }, [storeId]);
  return queue.dialog;
}
