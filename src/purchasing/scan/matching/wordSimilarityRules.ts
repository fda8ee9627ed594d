/** How alike two different words are, from 0 to 1: an abbreviation, or a slip of one or two letters. */
export function wordSimilarity(a: string, b: string): number {
  if (a === b) return 1;
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a];
  if (shorter.length >= 3 && longer.startsWith(shorter)) return 0.85;
  if (shorter.length < 4 || longer.length - shorter.length > 2) return 0;
  const distance = boundedEditDistance(shorter, longer);
  return distance === 1 ? 0.8 : distance === 2 ? 0.6 : 0;
}

/** How many letters have to be added, taken away or changed; 3 for anything above 2. */
export function boundedEditDistance(a: string, b: string): number {
  let row = Array.from({ length: b.length + 1 }, (_, place) => place);
  for (let i = 1; i <= a.length; i++) {
    const next = [i];
    let least = i;
    for (let j = 1; j <= b.length; j++) {
      const changed = (row[j - 1] ?? 0) + (a[i - 1] === b[j - 1] ? 0 : 1);
      const distance = Math.min(changed, (row[j] ?? 0) + 1, (next[j - 1] ?? 0) + 1);
      next.push(distance);
      if (distance < least) least = distance;
    }
    if (least > 2) return 3;
    row = next;
  }
  return Math.min(3, row[b.length] ?? 3);
}
