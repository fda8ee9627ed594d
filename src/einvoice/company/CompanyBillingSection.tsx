import { ChevronDown, ReceiptText } from "lucide-react";
import { useState } from "react";
import { CompanyBillingPanel, type CompanyBillingProps } from "./CompanyBillingPanel";
import styles from "./CompanyBillingSection.module.css";

/** Most days nobody needs it: it asks the service only once it is opened. */
export function CompanyBillingSection(props: CompanyBillingProps) {
  const [isOpen, setIsOpen] = useState(false);
  if (isOpen) return <CompanyBillingPanel {...props} />;
  return (
    <button type="button" className={styles.opener} onClick={() => setIsOpen(true)}>
      <ReceiptText size={20} />
      Facturación electrónica (SUNAT)
      <ChevronDown size={20} className={styles.chevron} />
    </button>
  );
}
