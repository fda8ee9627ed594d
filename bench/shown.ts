/** Waits until the application in the frame shows an element with this text. */
export async function shown(
  frame: HTMLIFrameElement,
  selector: string,
  text = "",
): Promise<HTMLElement> {
  for (;;) {
    const found = [...(frame.contentDocument?.querySelectorAll<HTMLElement>(selector) ?? [])];
    const element = found.find(({ textContent }) => textContent?.includes(text));
    if (element) return element;
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}
