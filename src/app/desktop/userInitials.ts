/** The first letters of the first two words: "Rosa Quispe" gives "RQ". */
export function userInitials(name: string): string {
  const words = name.split(/\s+/).map((word) => word.replace(/^\P{L}+/u, ""));
  const initials = words.filter(Boolean).map((word) => [...word][0]);
  return initials.slice(0, 2).join("").toUpperCase() || "US";
}
