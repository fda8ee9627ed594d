/**
 * The address of a picture that somebody typed or pasted, ready for `compressImageUrl`. Nothing while no host follows
 * "://": nobody has finished typing then.
 */
export function pictureAddressIn(text: string): string | undefined {
  const address = text.trim();
  return /^(https?:\/\/[^\s/]+\.[^\s/]+|data:image\/)/i.test(address) ? address : undefined;
}
