/*
 * Draws the assistant's picture as decoration, hidden from screen readers, with style classes
 * chosen by size and state.
 */
import { classNames } from "#app/widgets/classNames";
import styles from "./AssistantAvatar.module.css";

interface AssistantAvatarProps {
  size?: "xs" | "sm" | "lg" | "xl";
  animated?: boolean;
  /**
   * Has an effect only together with `animated`; on a still avatar it adds no class.
   */
  thinking?: boolean;
}

/** Pemi's face. Whoever asked for less motion sees it standing still. */
export function AssistantAvatar(props: AssistantAvatarProps) {
  const { size = "sm", animated = false, thinking = false } = props;
  return (
    <span
      aria-hidden="true"
      className={classNames(
        styles.avatar,
        styles[size],
        animated && styles.animated,
        animated && thinking && styles.thinking,
      )}
    >
      <img src="/brand/pemi.jpg" alt="" draggable={false} />
    </span>
  );
}
