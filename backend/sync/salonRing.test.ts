/*
 * Connects three devices of one business to the test backend and collects what one store's
 * broadcast topic delivers while records are pushed one after another. A push that should stay
 * silent has no event to wait for, so the silent ones come before a last one that rings, and the
 * collected list is compared only after that.
 */
import type { SupabaseClient } from "@supabase/supabase-js";
import { expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { withNeededFields } from "../../testing/neededFields";

describeBackend("The ring of a salon", (backend) => {
  test("tells the store's devices who changed something, and nobody when nothing did", async () => {
    const [store = "", branch = ""] = await backend().addBusiness({ branches: 1 });
    const device = await backend().addDevice(store);
    const till = backend().connect(device);
    const phone = backend().connect(await backend().addDevice(store, { deviceClass: "WAITER" }));
    const elsewhere = backend().connect(await backend().addDevice(branch));

    const topicOf = async (client: SupabaseClient) =>
      (await client.rpc("device_salon_topic")).data as string;
    const topic = await topicOf(phone);
    expect(topic).toMatch(/^salon:[0-9a-f]{32}$/);
    expect(await topicOf(till)).toBe(topic);
    expect(await topicOf(elsewhere)).not.toBe(topic);

    const rings: unknown[] = [];
    let onRing = () => {};
    // Nothing is pushed until the subscription stands: a broadcast sent earlier would not reach
    // the phone, and the count below would never get to three.
    await new Promise<void>((resolve) => {
      phone
        .channel(topic)
        .on("broadcast", { event: "salon" }, ({ payload }) => {
          rings.push(payload);
          onRing();
        })
        .subscribe((status) => status === "SUBSCRIBED" && resolve());
    });
    const push = async (entity: string, data: { id: string }, client = till, tenant_id = store) => {
      const row = {
        ...{ tenant_id, entity, id: data.id },
        data: withNeededFields(tenant_id, entity, data),
      };
      expect((await client.rpc("push_sync_records", { p_rows: [row] })).error).toBeNull();
    };
    await push("products", { id: "pan" }); // none of the salon
    await push("soldOutItems", { id: "pan" }, elsewhere, branch);
    await push("soldOutItems", { id: "pan" });
    await push("soldOutItems", { id: "pan" }); // nothing new
    await push("openOrders", Object({ id: "cuenta", status: "CLOSED" }));
    // The waiter is put in place before the last push, as its ring can arrive while that push is
    // still being awaited.
    const last = new Promise<void>((resolve) => {
      onRing = () => rings.length >= 3 && resolve();
    });
    await push("orderLines", Object({ id: "cerveza", orderId: "cuenta" })); // opens it again
    await last;
    await phone.removeAllChannels();
    // The sold-out dish and the closed order name the till that pushed them; the order line gives
    // the third ring, with an empty payload.
    expect(rings).toEqual([{ d: device.deviceId }, { d: device.deviceId }, {}]);
  });
});
