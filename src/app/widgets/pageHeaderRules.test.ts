import { expect, test } from "vitest";
import { homeBackLabel, pageHeaderParts } from "./pageHeaderRules";

const screen = { title: "Clientes", backLabel: homeBackLabel, hasBack: true, hasMore: false };
const shell = { title: "Clientes", canGoBack: true };
const all = { isEmpty: false, shellShowsTitle: false, showsBack: true };

test.each([
  ["the shell shows it all", screen, shell, { isEmpty: true, showsBack: false }],
  ["a subtitle is left", { ...screen, hasMore: true }, shell, { isEmpty: false, showsBack: false }],
  ["back leads elsewhere", { ...screen, backLabel: "Volver a la lista" }, shell, {}],
  ["the shell can't go back", screen, { ...shell, canGoBack: false }, {}],
  ["the shell names another place", screen, { ...shell, title: "Inicio" }, all],
  ["there is no shell header", screen, null, all],
  [
    "no shell header, no way back",
    { ...screen, hasBack: false },
    null,
    { ...all, showsBack: false },
  ],
])("%s", (_case, facts, shownByShell, expected) => {
  expect(pageHeaderParts(facts, shownByShell)).toEqual({
    isEmpty: false,
    shellShowsTitle: true,
    showsBack: true,
    ...expected,
  });
});
