import { writeFileSync } from "node:fs";
import jpeg from "jpeg-js";

const width = 640;
const height = 480;
const moduleWidth = 4; // pixels of the thinnest bar
const framesPerSecond = 5;

/**
 * Writes a film of product barcodes, each held before the camera for `secondsEach` by a hand that shakes, with a moment
 * of empty counter after it. Chromium plays it over and over as its camera:
 * --use-fake-device-for-media-stream --use-file-for-fake-video-capture=<path>
 */
export function writeBarcodeFilm(
  path: string,
  codes: readonly string[],
  { secondsEach = 1, isTurned = false } = {},
): void {
  const emptyFrame = toFrame(() => false);
  const frames = codes.flatMap((code) => {
    const bars = ean13Bars(code);
    const frame = toFrame((x, y) => (isTurned ? isBar(bars, y, x) : isBar(bars, x, y)));
    const isBlurred = (index: number) => index % 4 === 3;
    return [
      ...Array.from({ length: secondsEach * framesPerSecond }, (_, index) =>
        isBlurred(index) ? emptyFrame : frame,
      ),
      ...new Array<Buffer>(framesPerSecond).fill(emptyFrame),
    ];
  });
  writeFilm(path, { width, height }, frames);
}

/** The same with a picture that lies before the camera, in grey. */
export function writePictureFilm(path: string, picture: Uint8Array): void {
  const { width, height, data } = jpeg.decode(picture);
  const size = { width: width & ~1, height: height & ~1 };
  const brightness = Buffer.alloc(size.width * size.height);
  for (let y = 0; y < size.height; y += 1) {
    for (let x = 0; x < size.width; x += 1) {
      brightness[y * size.width + x] = data[(y * width + x) * 4 + 1] ?? 0;
    }
  }
  const frame = Buffer.concat([frameMarker, brightness, Buffer.alloc(brightness.length / 2, 128)]);
  writeFilm(path, size, [frame, frame]);
}

function writeFilm(
  path: string,
  size: { readonly width: number; readonly height: number },
  frames: readonly Buffer[],
): void {
  const header = `YUV4MPEG2 W${size.width} H${size.height} F${framesPerSecond}:1 Ip A1:1 C420jpeg\n`;
  writeFileSync(path, Buffer.concat([Buffer.from(header), ...frames]));
}

const frameMarker = Buffer.from("FRAME\n");

/** One uncompressed picture: a byte of brightness per pixel, then colour at a quarter of the size. */
function toFrame(isDark: (x: number, y: number) => boolean): Buffer {
  const brightness = Buffer.alloc(width * height, 235);
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      if (isDark(x - width / 2, y - height / 2)) brightness[y * width + x] = 16;
    }
  }
  const grey = Buffer.alloc((width * height) / 2, 128);
  return Buffer.concat([frameMarker, brightness, grey]);
}

/** `along` and `across` are measured from the middle of the barcode. */
function isBar(bars: string, along: number, across: number): boolean {
  const position = Math.floor(along / moduleWidth + bars.length / 2);
  return Math.abs(across) < 100 && bars[position] === "1";
}

const oddDigits =
  "0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011".split(" ");
/** The first digit has no bars: it decides which of the next six are written the "even" way. */
const evenPlaces = ["", "245", "235", "234", "145", "125", "123", "135", "134", "124"];

function ean13Bars(code: string): string {
  if (!/^\d{13}$/.test(code)) throw new Error(`${code} is no EAN-13`);
  const digits = Array.from(code, Number);
  const odd = (digit: number) => oddDigits[digit] ?? "";
  const right = (digit: number) => invert(odd(digit));
  const even = (digit: number) => Array.from(right(digit)).reverse().join("");

  const [first = 0, ...rest] = digits;
  const leftHalf = rest.slice(0, 6).map((digit, place) => {
    return evenPlaces[first]?.includes(String(place)) ? even(digit) : odd(digit);
  });
  const rightHalf = rest.slice(6).map(right);
  return `101${leftHalf.join("")}01010${rightHalf.join("")}101`;
}

function invert(bars: string): string {
  return Array.from(bars, (bar) => (bar === "1" ? "0" : "1")).join("");
}
