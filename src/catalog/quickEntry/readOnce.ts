/** Reads what belongs to a key once, and remembers it until restart. After a failure the next call tries again. */
export function readOnce<Value>(
  read: (key: string) => Promise<Value>,
): (key: string) => Promise<Value> {
  const readings = new Map<string, Promise<Value>>();
  return (key) => {
    const known = readings.get(key);
    if (known) return known;
    const reading = read(key).catch((cause: unknown) => {
      readings.delete(key);
      throw cause;
    });
    readings.set(key, reading);
    return reading;
  };
}
