/*
 * Puts a question between picking an option and applying it. A pick is only remembered here, while
 * the choice field goes on showing the value of the caller; confirming in the dialog passes the
 * pick to onChoose, and cancelling forgets it.
 */
import { type ReactNode, useState } from "react";
import { ChoiceField, type ChoiceOption } from "#app/widgets/ChoiceField";
import { SettingConfirmDialog } from "./SettingConfirmDialog";

/** Something to choose, and what is asked before it counts. */
export interface ConfirmedOption<Value extends string> extends ChoiceOption<Value> {
  readonly question: {
    readonly title: string;
    readonly summary: string;
    readonly details?: ReactNode;
    readonly confirmLabel: string;
  };
}

interface ConfirmedChoiceProps<Value extends string> {
  label: string;
  groupName?: string;
  level: "PASSWORD" | "CONFIRM";
  options: readonly ConfirmedOption<Value>[];
  value: Value;
  disabled?: boolean;
  onChoose: (value: Value) => void | Promise<void>;
}

/** A setting that counts at once, and not before its question was answered. */
export function ConfirmedChoice<Value extends string>(props: ConfirmedChoiceProps<Value>) {
  const { label, groupName, level, options, value, disabled, onChoose } = props;
  // The option being asked about; null while no question is open.
  const [wanted, setWanted] = useState<Value | null>(null);
  // Looked up on each render, so a pick that is no longer among the options opens no dialog.
  const question = options.find((option) => option.value === wanted)?.question;

  return (
    <>
      <ChoiceField
        label={label}
        groupName={groupName}
        options={options}
        value={value}
        onChange={setWanted}
        layout="columns"
        disabled={disabled}
      />
      {wanted !== null && question && (
        <SettingConfirmDialog
          level={level}
          title={question.title}
          summary={question.summary}
          confirmLabel={question.confirmLabel}
          onCancel={() => setWanted(null)}
          onConfirm={async () => {
            // Awaited before the pick is cleared: if onChoose rejects, the next line is skipped
            // and the dialog stays open.
            await onChoose(wanted);
            setWanted(null);
          }}
        >
          {question.details}
        </SettingConfirmDialog>
      )}
    </>
  );
}
