/*
 * Shows the chat in an overlay: a header, the log of messages and a form for the next question.
 * `Conversation` is mounted only while the drawer is open, and the state of `useAssistantChat`
 * lives in it, so closing drops the messages. Questions reach `sendMessage` in two ways, typed
 * through `submit` or picked in `Welcome`, and `isTyping` blocks new ones until the answer is
 * there.
 */
import { ChartColumn, PackageSearch, SendHorizontal, Trash2, UsersRound, X } from "lucide-react";
import { type FormEvent, useEffect, useId, useRef, useState } from "react";
import { classNames } from "#app/widgets/classNames";
import { IconButton } from "#app/widgets/IconButton";
import { Overlay } from "#app/widgets/Overlay";
import { AssistantAvatar } from "./AssistantAvatar";
import { AssistantMessageContent } from "./AssistantMessageContent";
import styles from "./ChatbotDrawer.module.css";
import { type StoreView, useAssistantChat } from "./useAssistantChat";

/**
 * The text of a suggestion is its label, its React key and the question sent, so no two may be the
 * same.
 */
const suggestions = [
  { question: "Resumir ventas del día", icon: ChartColumn },
  { question: "Revisar stock crítico", icon: PackageSearch },
  { question: "Ver rendimiento de cajeros", icon: UsersRound },
];

interface ChatbotDrawerProps {
  isOpen: boolean;
  onClose: () => void;
  context: StoreView;
}

/** A conversation with Pemi about the store. Closing it ends it. */
export const ChatbotDrawer = ({ isOpen, ...props }: ChatbotDrawerProps) =>
  isOpen && <Conversation {...props} />;

function Conversation({ onClose, context }: Omit<ChatbotDrawerProps, "isOpen">) {
  const { messages, isTyping, sendMessage, clearMessages } = useAssistantChat(context);
  const [text, setText] = useState("");
  const titleId = useId();
  // Blank text can't be sent, nor a second question while an answer is on its way.
  const canSend = text.trim() !== "" && !isTyping;
  const body = useRef<HTMLDivElement>(null);

  // The typing bubble counts as one entry. A first question gives 1 + 1 = 2 and scrolls down; its
  // answer then takes the bubble's place, 2 + 0 = 2, so the effect doesn't run again and the view
  // stays where it is.
  const shownCount = messages.length + Number(isTyping);
  useEffect(() => {
    // Nothing to scroll to at the start or after clearing, when the welcome is shown.
    if (shownCount === 0) return;
    body.current?.scrollTo({ top: body.current.scrollHeight, behavior: "smooth" });
  }, [shownCount]);

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Leaves the typed text in the field when it can't be sent yet.
    if (!canSend) return;
    // Emptying the field first loses nothing: `text` still holds this render's value when it is
    // sent in the next line.
    setText("");
    void sendMessage(text);
  }

  return (
    <Overlay labelledBy={titleId} onClose={onClose} startsAt="first-field">
      <section className={styles.panel}>
        <header className={styles.header}>
          <AssistantAvatar animated thinking={isTyping} />
          <h2 id={titleId}>Pemi</h2>
          {messages.length > 0 && (
            <IconButton icon={Trash2} label="Borrar conversación" onClick={clearMessages} />
          )}
          <IconButton icon={X} label="Cerrar chat" onClick={onClose} />
        </header>
        <div ref={body} className={styles.body}>
          {messages.length === 0 && !isTyping && <Welcome onAsk={sendMessage} />}
          <div role="log" className={styles.messages}>
            {messages.map(({ id, role, content }) => (
              <div key={id} className={classNames(styles.bubble, role === "user" && styles.own)}>
                <AssistantMessageContent content={content} role={role} />
              </div>
            ))}
            {isTyping && (
              <div role="status" aria-label="Pemi está escribiendo" className={styles.bubble}>
                <span className={styles.dots}>
                  <i />
                  <i />
                  <i />
                </span>
              </div>
            )}
          </div>
        </div>
        <form className={styles.footer} onSubmit={submit}>
          <input
            aria-label="Mensaje"
            placeholder="Escríbele a Pemi..."
            autoComplete="off"
            value={text}
            onChange={(event) => setText(event.target.value)}
            // Not disabled: the next question is typed without reaching for the mouse.
            readOnly={isTyping}
            aria-disabled={isTyping}
          />
          <button type="submit" aria-label="Enviar" disabled={!canSend} className={styles.send}>
            <SendHorizontal size={20} />
          </button>
        </form>
      </section>
    </Overlay>
  );
}

/**
 * Stands in the empty conversation only. Its buttons send at once, without going through the text
 * field, so a draft typed there stays.
 */
const Welcome = ({ onAsk }: { onAsk: (question: string) => Promise<void> }) => (
  <div className={styles.welcome}>
    <AssistantAvatar size="xl" animated />
    <h3>Hola, soy Pemi. Te ayudo con tus ventas, tu stock y tu caja.</h3>
    <p>Escríbeme o elige una opción:</p>
    {suggestions.map(({ question, icon: Icon }) => (
      <button
        key={question}
        type="button"
        className={styles.suggestion}
        onClick={() => void onAsk(question)}
      >
        <Icon size={20} />
        {question}
      </button>
    ))}
  </div>
);
