import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldGrid, FieldHeading } from "#app/widgets/Field";
import { FileField } from "#app/widgets/FileField";
import { Notice } from "#app/widgets/Notice";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { PasswordField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import styles from "./CompanyBillingSection.module.css";
import { type CertificateStatus, certificateStatusText } from "./companyBillingRules";
import { billingFailure } from "./useCompanyBillingConfig";

interface CertificateUploadPanelProps {
  certificate: CertificateStatus | null;
  /** Answers what to say once it is there. */
  onUpload: (file: Blob, password: string) => Promise<string>;
  disabled: boolean;
}

export function CertificateUploadPanel(props: CertificateUploadPanelProps) {
  const { certificate, onUpload, disabled } = props;
  const [file, setFile] = useState<File | null>(null);
  const [password, setPassword] = useState("");
  const [notice, setNotice] = useState<string | null>(null);
  const upload = useAction(async () => {
    setNotice(null);
    if (file) setNotice(await onUpload(file, password));
    setFile(null);
    setPassword("");
  }, billingFailure);
  const { text, tone } = certificateStatusText(certificate);
  const isLocked = disabled || upload.isRunning;

  return (
    <section className={styles.part}>
      <FieldHeading title="Certificado digital">
        <StatusBadge variant={tone}>{text}</StatusBadge>
      </FieldHeading>
      {upload.error && <Notice variant="danger">{upload.error}</Notice>}
      {notice && <Notice variant="success">{notice}</Notice>}
      <FieldGrid>
        <FileField
          label="Archivo .pfx o .p12"
          accept=".pfx,.p12"
          file={file}
          onChange={setFile}
          disabled={isLocked}
        />
        <PasswordField
          label="Contraseña del certificado"
          autoComplete="new-password"
          value={password}
          onChange={setPassword}
          disabled={isLocked}
        />
      </FieldGrid>
      <div className={styles.buttons}>
        <ActionButton
          label={upload.isRunning ? "Subiendo..." : "Subir certificado"}
          variant="secondary"
          disabled={isLocked || !file || !password}
          onClick={() => upload.run()}
        />
      </div>
    </section>
  );
}
