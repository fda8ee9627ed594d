/*
 * Checks that the unlock code of a service order disappears once the order reaches a closing
 * status, and that a late push can't bring it back. One till writes two codes and closes the
 * order; the other then pushes from the first version.
 */
import { expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { openTills } from "./pushingTill";

describeBackend("The code of a device that was left for repair", (backend) => {
  test.for(["ENTREGADO", "CANCELADO", "ABANDONADO"])(
    "is gone for good once its order is %s",
    async (status) => {
      const [one, offline] = await openTills(backend());
      const order = (fields: object) => ({
        ...{ entity: "serviceOrders", id: "orden" },
        data: { id: "orden", status: "LISTO", ...fields },
      });
      const first = await one.push(order({ unlock: { data: "SECRETO-1" } }));
      const second = await one.push({
        ...order({ unlock: { data: "SECRETO-2" }, unlockAt: "2" }),
        base_updated_at: first.updated_at,
      });
      // These contents have no `unlock`, as `order` builds them afresh with only a status.
      const closed = { ...order({ status }), base_updated_at: second.updated_at };
      const answer = await one.push(closed);
      expect(answer).toMatchObject({ data: closed.data });
      expect(answer.data).not.toHaveProperty("unlock");

      // A till that hadn't heard of it changes the code, and then only a note.
      const late = { unlock: { data: "SECRETO-3" }, unlockAt: "3" };
      const changes = [late, { ...late, notes: "Llamar antes" }];
      for (const change of changes) {
        const { data } = await offline.push({
          ...order(change),
          base_updated_at: first.updated_at,
        });
        // The late till still says "LISTO", which is also what its base said, so the closing
        // status holds.
        expect(data).toMatchObject({ status });
        expect(data).not.toHaveProperty("unlock");
      }
      // Searches the records and the log of changes as text, so a code is found at whatever depth;
      // all three begin with "SECRETO".
      const kept = await backend().database.query(
        `select data::text as text from sync_records where entity = 'serviceOrders'
        union all select was::text || sent::text from private.record_changes where entity = 'serviceOrders'`,
      );
      expect(JSON.stringify(kept)).not.toContain("SECRETO");
    },
  );
});
