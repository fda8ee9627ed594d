const patienceMs = 120_000;

/** Waits until the application in the frame shows an element with this text. */
export async function shown<Found extends HTMLElement>(
  frame: HTMLIFrameElement,
  selector: string,
  text = "",
): Promise<Found> {
  const end = performance.now() + patienceMs;
  while (performance.now() < end) {
    const found = [...(frame.contentDocument?.querySelectorAll<Found>(selector) ?? [])];
    const element = found.find(({ textContent }) => textContent?.includes(text));
    if (element) return element;
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  throw new Error(`The application never showed ${selector} ${text}`);
}
