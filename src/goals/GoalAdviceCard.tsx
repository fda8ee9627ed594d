/*
 * Shows the title and text that goalAdvice picks for the goal, the amount sold and today's date,
 * and decides nothing itself.
 */
import { SectionCard } from "#app/widgets/SectionCard";
import type { Soles } from "#core/db/money/cents";
import { goalAdvice } from "./goalAdviceRules";

interface GoalAdviceCardProps {
  goal: Soles;
  sold: Soles;
  today: string;
}

export function GoalAdviceCard({ goal, sold, today }: GoalAdviceCardProps) {
  const { title, text } = goalAdvice(goal, sold, today);
  return (
    <SectionCard title="Insights Estratégicos">
      <h3>{title}</h3>
      <p>{text}</p>
    </SectionCard>
  );
}
