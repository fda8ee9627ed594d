import { afterAll } from "vitest";
import { startScriptedModel } from "./scriptedModel";
import { startTestBackend } from "./testBackend";

/** A server for a file of tests, with a language model that says what they tell it to. */
export async function startModelBackend() {
  const model = await startScriptedModel();
  const backend = await startTestBackend({ model: model.address });
  afterAll(async () => {
    await backend.stop();
    await model.stop();
  });
  return { model, backend };
}
