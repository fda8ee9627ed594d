/*
 * Checks that a picture is shrunk step by step until its data URL fits, using a fake compressor
 * that records the sides it was asked for.
 */
import { expect, test } from "vitest";
import { shrinkPackImage } from "./packImage";

/** A picture of which every pixel of its side costs so many characters. */
const compressed = (charactersPerPixel: number) => {
  const sides: number[] = [];
  const compress = async (side: number) => {
    sides.push(side);
    return { dataUrl: "x".repeat(side * charactersPerPixel) };
  };
  return { sides, compress };
};

// At 140 a pixel, 400 gives exactly 56,000, which still fits. At 150 it gives 60,000, so 320 is
// tried: 48,000.
test.each<[number, number[], number]>([
  [140, [400], 56_000],
  [150, [400, 320], 48_000],
  [200, [400, 320, 260], 52_000],
])("a picture of %i characters a pixel is tried at %j", async (weight, sides, length) => {
  const picture = compressed(weight);
  expect(await shrinkPackImage(picture.compress)).toHaveLength(length);
  expect(picture.sides).toEqual(sides);
});

// Even the last side gives 300 × 260 = 78,000 characters.
test("a picture that stays too heavy is refused", async () => {
  await expect(shrinkPackImage(compressed(300).compress)).rejects.toThrow("muy pesada");
});
