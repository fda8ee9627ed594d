/*
 * Lists what identifies a device: its fingerprint, with a button to copy it, then platform,
 * system, browser and hardware. After a copy that worked, the button changes its label and icon
 * for a short while.
 */
import { Check, Copy } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { useBriefly } from "#app/widgets/useBriefly";
import type { Terminal } from "../terminals/cajaRules";
import { platformLabel } from "./deviceScreenRules";
import styles from "./TerminalInfoList.module.css";

const copiedMs = 2500;

/** By what an administrator recognises the device. */
export function TerminalInfoList({ terminal }: { terminal: Terminal }) {
  const [isCopied, setIsCopied] = useBriefly(copiedMs);

  async function copyCode() {
    try {
      // Throws where the browser refuses access to the clipboard or doesn't offer one; both end in
      // the catch below.
      await navigator.clipboard.writeText(terminal.fingerprint ?? "");
      // Comes after the await, so a copy that failed never shows as done.
      setIsCopied(true);
    } catch {
      // The code can be read out as well.
    }
  }

  return (
    <dl className={styles.list}>
      <div>
        <dt>Código del equipo</dt>
        <dd className={styles.code}>
          {terminal.fingerprint}
          <ActionButton
            label={isCopied ? "Copiado" : "Copiar"}
            icon={isCopied ? Check : Copy}
            variant="secondary"
            size="sm"
            onClick={() => void copyCode()}
          />
        </dd>
      </div>
      <Row term="Plataforma">{platformLabel(terminal.platform)}</Row>
      <Row term="Sistema">{terminal.osInfo}</Row>
      <Row term="Navegador">{terminal.browserInfo}</Row>
      <Row term="Equipo">{terminal.hardwareSummary || "Sin detalle"}</Row>
    </dl>
  );
}

/**
 * An empty value leaves the term with a blank beside it; a caller who wants a text there passes
 * one, as the hardware row does.
 */
const Row = ({ term, children }: { term: string; children: string | null | undefined }) => (
  <div>
    <dt>{term}</dt>
    <dd>{children}</dd>
  </div>
);
