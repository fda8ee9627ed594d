import { Package } from "lucide-react";
import type { ReactNode } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { SectionCard } from "#app/widgets/SectionCard";
import styles from "./AccountantBundlePanel.module.css";
import { sireFileNames } from "./files/sireTextRules";
import type { PeriodViewProps } from "./periodViewProps";

/** The month in one file, and what lies in it. */
export function AccountantBundlePanel({ period, downloads }: PeriodViewProps) {
  const names = sireFileNames(period, period.tenant.taxId ?? "");
  return (
    <SectionCard>
      <div className={styles.strip}>
        <div>
          <h2>Paquete mensual para el contador ({period.summary.periodLabel})</h2>
          <p>
            Descarga en un solo paso los archivos que tu contador necesita para declarar ante SUNAT.
          </p>
        </div>
        <ActionButton
          label="Descargar paquete completo"
          icon={Package}
          isBusy={downloads.isBusy}
          onClick={() => downloads.download("BUNDLE")}
        />
      </div>
      <h3 className={styles.heading}>Contenido del paquete y como presentarlo</h3>
      <ul className={styles.entries}>
        <Entry title="1. Archivo plano SIRE Ventas (RVIE)">
          Nombre: <code>{names.sales}</code>. Boletas y facturas emitidas con la estructura oficial
          para la opcion "Gestion de Ventas e Ingresos" del portal SIRE.
        </Entry>
        <Entry title="2. Archivo plano SIRE Compras (RCE)">
          Nombre: <code>{names.purchases}</code>. Facturas de proveedores acreditadas para deducir
          credito fiscal en la opcion "Gestion de Compras".
        </Entry>
        <Entry title="3. Hoja de liquidacion F621 (Excel / CSV)">
          Calculo del IGV resultante (casilla 140) y del pago a cuenta de Renta para llenar el
          Formulario Declara Facil 621.
        </Entry>
        <Entry title="4. Reportes detallados de ventas y compras">
          Detalle por cliente, RUC, serie, correlativo, base gravada e IGV, compatible con Excel,
          para auditorias o archivo contable.
        </Entry>
      </ul>
    </SectionCard>
  );
}

const Entry = ({ title, children }: { title: string; children: ReactNode }) => (
  <li>
    <strong>{title}</strong>
    <p>{children}</p>
  </li>
);
