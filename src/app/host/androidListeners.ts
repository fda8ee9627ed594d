import { isAndroidShell } from "./nativeHost";

interface ListenerHandle {
  remove(): Promise<void>;
}

/**
 * Registers a listener in the Android host and returns at once a function that removes it. When it
 * is called before the registration has finished, the listener goes as soon as its handle arrives;
 * events in between no longer reach the handler.
 */
export function listenInAndroid<Event>(
  register: (listener: (event: Event) => void) => Promise<ListenerHandle>,
  handler: (event: Event) => void,
): () => void {
  if (!isAndroidShell()) return () => {};

  let isListening = true;
  const registration = register((event) => {
    if (isListening) handler(event);
  });
  registration.catch(() => {}); // a host without this plugin: the event never comes

  return () => {
    if (!isListening) return;
    isListening = false;
    registration.then((handle) => handle.remove()).catch(() => {});
  };
}
