/*
 * Shows a prepared question and, once it is confirmed, runs its `act`, tells of the success and
 * closes. The caller supplies the texts and the action, so the same dialog serves for revoking,
 * removing and forgetting a device.
 */
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import styles from "./TerminalQuestion.module.css";

/** Something to be confirmed first. */
export interface Question {
  readonly title: string;
  /**
   * Each text is also its React key, so the paragraphs of one question must differ from each
   * other.
   */
  readonly paragraphs: readonly string[];
  readonly confirmLabel: string;
  /**
   * Must reject when it fails: whenever it resolves, `success` is shown.
   */
  readonly act: () => Promise<void>;
  /** What is told afterwards. */
  readonly success: string;
}

interface TerminalQuestionProps {
  question: Question;
  onClose: () => void;
}

/** Asks before a device loses its place. */
export function TerminalQuestion({ question, onClose }: TerminalQuestionProps) {
  const { title, paragraphs, confirmLabel, act, success } = question;
  // The order matters: a rejected `act` skips both the toast and `onClose`.
  const confirm = useAction(async () => {
    await act();
    showToast(success, "SUCCESS", 3500);
    onClose();
  }, "No se pudo completar la operación.");
  return (
    <ConfirmDialog
      title={title}
      confirmLabel={confirmLabel}
      isDanger
      action={confirm}
      onClose={onClose}
    >
      <div className={styles.paragraphs}>
        {paragraphs.map((text) => (
          <p key={text}>{text}</p>
        ))}
      </div>
    </ConfirmDialog>
  );
}
