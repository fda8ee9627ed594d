import { expect, test } from "vitest";
import {
  type Crop,
  cropOutputGeometry,
  minCropZoom,
  moveCrop,
  shownPicture,
  startCrop,
  zoomCrop,
} from "./cropRules";
import { imageSearchAddress } from "./imageSearch";
import { pictureAddressIn } from "./pastedPictureRules";
import { dataUrlSizeKb, fitPicture } from "./pictureSizeRules";

test.each([
  [4000, 3000, 400, 300],
  [3000, 4000, 300, 400],
  [1000, 1000, 400, 400],
  [300, 200, 300, 200],
  [401, 3, 400, 3],
  [4000, 2, 400, 1],
])("%i x %i fits into 400 x 400 as %i x %i", (width, height, fitWidth, fitHeight) => {
  const size = fitPicture({ width, height }, { width: 400, height: 400 });
  expect(size).toEqual({ width: fitWidth, height: fitHeight });
});

test("the weight of a picture is that of its bytes, not of their text", () => {
  expect(dataUrlSizeKb(`data:image/webp;base64,${"A".repeat(1366)}==`)).toBe(1);
  expect(dataUrlSizeKb(`data:image/webp;base64,${"A".repeat(2048)}`)).toBe(1.5);
});

const wide = startCrop({ width: 1000, height: 500 }, "HORIZONTAL");
const place = (crop: Crop) => {
  const { x, y, width, height } = shownPicture(crop);
  return [x, y, width, height].map((side) => Number(side.toFixed(6)));
};

test("a crop starts in the middle, and never shows beyond the picture's edge", () => {
  expect(place(wide)).toEqual([-47, 0, 376, 188]);
  expect(place(moveCrop(wide, 30, 50))).toEqual([0, 0, 376, 188]);
  expect(place(moveCrop(wide, -500, -50))).toEqual([-94, 0, 376, 188]);
  expect(place(startCrop(wide.picture, "SQUARE"))).toEqual([-140, 0, 560, 280]);
});

test("zooming keeps the middle, and out to the smallest zoom everything is seen on white", () => {
  const moved = moveCrop(wide, -80, 0);
  // The middle of the frame shows the picture at 221 of 376; twice as large that is 442.
  expect(place(zoomCrop(moved, 2))).toEqual([141 - 442, -94, 752, 376]);

  const whole = zoomCrop(moved, minCropZoom(moved));
  expect(whole.zoom).toBeCloseTo(0.75);
  expect(place(whole)).toEqual([0, 23.5, 282, 141]);
  const { size, drawn } = cropOutputGeometry(whole);
  expect(size).toEqual({ width: 800, height: 533 });
  expect([drawn.x, drawn.width, Math.round(drawn.y), Math.round(drawn.height)]).toEqual([
    0, 800, 67, 400,
  ]);
});

test.each([
  ["http", undefined],
  ["https://", undefined],
  ["https://fotos", undefined],
  [" https://fotos.pe/pan.jpg ", "https://fotos.pe/pan.jpg"],
  ["data:image/png;base64,AA", "data:image/png;base64,AA"],
  ["data:text/html,hola", undefined],
  ["pan https://fotos.pe", undefined],
])("%o holds the picture address %o", (text, address) => {
  expect(pictureAddressIn(text)).toBe(address);
});

test("the search gets the name as one term", () => {
  expect(imageSearchAddress(" Sal & Ñ ", "fotos.pe")).toBe(
    "https://fotos.pe/search?tbm=isch&q=Sal%20%26%20%C3%91&tbs=itp:photo",
  );
});
