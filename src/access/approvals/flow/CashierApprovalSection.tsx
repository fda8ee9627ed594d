import { useRef } from "react";
import { useSyncStatus } from "#app/sync/useSyncStatus";
import { Notice } from "#app/widgets/Notice";
import { ApprovalCodeField } from "./ApprovalCodeField";
import styles from "./CashierApprovalSection.module.css";
import type { CashierApprovalFlow } from "./useCashierApprovalFlow";

/** How the administrator will say yes: by answering a request, or with the 4 digits. */
export function CashierApprovalSection({ flow }: { flow: CashierApprovalFlow }) {
  const { mode, isOnline, code, setCode, setPreferCode } = flow;
  const isCloudThere = useSyncStatus().isOnline;
  const section = useRef<HTMLDivElement>(null);

  function askForCode() {
    setPreferCode(true);
    requestAnimationFrame(() => section.current?.querySelector("input")?.focus());
  }

  if (mode === "REQUEST") {
    return (
      <div ref={section} className={styles.section}>
        <p>
          Se enviara una solicitud a un administrador. La accion se aplica en esta caja cuando la
          apruebe.
        </p>
        {!isCloudThere && (
          <Notice variant="warning">
            La nube no responde: la solicitud saldrá cuando vuelva la conexión. Si alguien espera,
            pide el código de 4 dígitos.
          </Notice>
        )}
        <Link label="Tengo el codigo del administrador" onClick={askForCode} />
      </div>
    );
  }
  if (mode !== "CODE") return null;
  return (
    <div ref={section} className={styles.section}>
      <ApprovalCodeField
        label="Codigo del administrador"
        placeholder="4 digitos"
        code={code}
        onChange={setCode}
      />
      {isOnline ? (
        <Link label="Enviar una solicitud en su lugar" onClick={() => setPreferCode(false)} />
      ) : (
        <p>Sin internet: pida el codigo de 4 digitos al administrador.</p>
      )}
    </div>
  );
}

const Link = ({ label, onClick }: { label: string; onClick: () => void }) => (
  <button type="button" className={styles.link} onClick={onClick}>
    {label}
  </button>
);
