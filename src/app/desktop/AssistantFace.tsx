/** Pemi, the assistant. */
export const AssistantFace = ({ size = 28 }: { size?: number }) => (
  <svg width={size} height={size} viewBox="0 0 28 28" aria-hidden="true">
    <circle cx="14" cy="14" r="13" fill="var(--sun)" />
    <circle cx="9.5" cy="12" r="1.8" fill="var(--ink)" />
    <circle cx="18.5" cy="12" r="1.8" fill="var(--ink)" />
    <path
      d="M9 17.5c2.8 2.7 7.2 2.7 10 0"
      fill="none"
      stroke="var(--ink)"
      strokeWidth="1.8"
      strokeLinecap="round"
    />
  </svg>
);
