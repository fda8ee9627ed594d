/** What the server says to the person: the answer, or the sentence of a refusal. Null: she gets another answer. */
export function readReply(body: unknown): string | null {
  const { reply, code, error } = Object(body);
  const answer = typeof reply === "string" ? reply.trim() : "";
  if (answer) return answer;
  return typeof code === "string" && typeof error === "string" ? error : null;
}
