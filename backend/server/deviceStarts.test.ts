/*
 * Checks how a till notices that its folder has been copied and runs elsewhere. Each running
 * program holds a random start number and claims it through `isOpenedElsewhere`; once another
 * program has claimed a later one, the earlier program is told so until it goes on under a new
 * number. The RPC `claim_device_start` is also called directly, to play requests that arrive late.
 */
import { randomBytes } from "node:crypto";
import { expect, test } from "vitest";
import { isOpenedElsewhere } from "#core/device/deviceStart";
import { describeBackend } from "../../testing/backend/describeBackend";
import { newDevice } from "../../testing/backend/testBackend";
import { answer, openShop } from "../../testing/backend/testShop";

const newStart = () => randomBytes(32).toString("base64url");

describeBackend("A till's folder", (backend) => {
  /** The programs of one till: each keeps the number of its start. */
  async function openTill() {
    const { till } = await openShop(backend());
    const client = backend().connect(till);
    return {
      client,
      start() {
        let number = newStart();
        return {
          number,
          // Reads `number` at the time of the call, so a new number from `goOn` counts from the
          // next question on.
          isElsewhere: () => isOpenedElsewhere(client as never, async () => number),
          goOn: () => {
            number = newStart();
          },
        };
      },
    };
  }

  test("that is copied opens a second till, and the first one hears of it", async () => {
    const till = await openTill();
    const first = till.start();
    expect(await first.isElsewhere()).toBe(false);
    expect(await first.isElsewhere()).toBe(false);

    const copy = till.start();
    expect(await copy.isElsewhere()).toBe(false);
    expect(await first.isElsewhere()).toBe(true);
    first.goOn();
    expect(await first.isElsewhere()).toBe(false);
    expect(await copy.isElsewhere()).toBe(true);
  });

  test("that stays where it is never shuts its till out", async () => {
    const till = await openTill();
    await till.start().isElsewhere();
    const [{ last_start: last }] = await answer(
      till.client.rpc("claim_device_start", { p_start: newStart() }),
    );

    // The power went before this request arrived.
    const late = { p_start: newStart(), p_after: last };
    // This start is claimed before the late request is sent. That request still names `last` as
    // its predecessor, so it must neither take over nor report a replacement, and `next` stays the
    // number on record.
    const next = till.start();
    expect(await next.isElsewhere()).toBe(false);
    expect(await answer(till.client.rpc("claim_device_start", late))).toEqual([
      { is_replaced: false, last_start: next.number },
    ]);
    expect(await next.isElsewhere()).toBe(false);

    // Another window took a new number while this one asked with the old one.
    const numbers = [newStart(), newStart()] as const;
    let asked = 0;
    await isOpenedElsewhere(till.client as never, async () => numbers[0]);
    await isOpenedElsewhere(till.client as never, async () => numbers[1]);
    // Gives the old number first and the new one afterwards. A single look would report another
    // place, so the number has to be read again before that is believed.
    const other = async () => (asked++ === 0 ? numbers[0] : numbers[1]);
    expect(await isOpenedElsewhere(till.client as never, other)).toBe(false);
  });

  test("of a device that isn't registered has nothing to say", async () => {
    const stranger = backend().connect(newDevice());
    // Null means unknown, which is different from false.
    expect(await isOpenedElsewhere(stranger as never, async () => newStart())).toBeNull();
  });
});
