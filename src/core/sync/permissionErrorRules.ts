/** The sentences for the codes with which the backend refuses a change of staff or goals. */
export const permissionErrorTexts = {
  USER_SELF: "No puedes cambiarte el rol ni los permisos a ti mismo. Pídelo a otro administrador.",
  USER_RANK: "Solo puedes administrar a personas de un rango menor al tuyo.",
  USER_MODULES: "No puedes dar permisos que tú no tienes.",
  USER_STORE: "Esa persona es de una tienda que no administras.",
  USER_STORES: "No puedes asignar tiendas que tú no administras.",
  GOAL_STORE: "Solo puedes poner metas en las tiendas que administras.",
} as const;

/** The sentence for the first code in an error's text, or null: then the text speaks for itself. */
export function permissionErrorText(errorText: string): string | null {
  const words = errorText.split(/\W+/);
  const found = Object.entries(permissionErrorTexts).find(([code]) => words.includes(code));
  return found?.[1] ?? null;
}
