/** The first ones of what somebody can search, and what to say below them when there are more. */
export function shortList<Item>(found: readonly Item[], most: number) {
  const left = found.length - most;
  return {
    listed: found.slice(0, most),
    moreText: left > 0 && `Hay ${left} más: usa el buscador.`,
  };
}
