/** Starts a native call whose failure changes nothing for the person: the device lacks the service. */
export function quietly(call: () => Promise<unknown>): void {
  call().catch(() => {});
}
