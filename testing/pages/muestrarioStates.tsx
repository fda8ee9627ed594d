import { PackageOpen, Plus } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { FailedState } from "#app/widgets/FailedState";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { ProgressBar } from "#app/widgets/ProgressBar";
import { SectionCard } from "#app/widgets/SectionCard";
import styles from "./muestrario.module.css";

const colours = [
  ["ink", "ink-soft", "ink-faint", "ground", "paper", "sunk", "line", "line-strong"],
  ["brand", "brand-deep", "brand-wash", "sun", "sun-wash"],
  ["success", "success-wash", "warning", "warning-wash"],
  ["danger", "danger-wash", "info", "info-wash"],
].flat();

const steps = ["12", "13", "15", "17", "20", "24", "30", "40", "76"];

export function States() {
  return (
    <>
      <div className={styles.columns}>
        <SectionCard>
          <EmptyState
            icon={PackageOpen}
            title="Aún no hay productos"
            description="Agregue el primero o importe su lista desde Excel."
            action={<ActionButton icon={Plus} label="Agregar producto" />}
          />
        </SectionCard>
        <SectionCard>
          <FailedState
            title="No se pudo abrir el reporte"
            description="Revise la conexión. Sus ventas están guardadas en este equipo."
            onAction={() => {}}
          />
        </SectionCard>
        <SectionCard>
          <Loading />
          <ProgressBar label="Descarga" percent={60} />
        </SectionCard>
      </div>
      <div className={styles.columns}>
        <Notice>Hay una versión nueva. Se instala al cerrar la caja.</Notice>
        <Notice variant="success">El turno cuadró sin diferencias.</Notice>
        <Notice
          variant="warning"
          action={<ActionButton label="Ver" variant="secondary" size="sm" />}
        >
          Quedan 2 comprobantes por enviar a SUNAT.
        </Notice>
      </div>
      <SectionCard title="Colores y tamaños">
        <div className={styles.stack}>
          <div className={styles.swatches}>
            {colours.map((name) => (
              <div key={name}>
                <div className={styles.swatch} style={{ background: `var(--${name})` }} />
                {name}
              </div>
            ))}
          </div>
          <div className={styles.steps}>
            {steps.map((step) => (
              <span key={step} style={{ fontSize: `var(--text-${step})` }}>
                {step}
              </span>
            ))}
          </div>
        </div>
      </SectionCard>
    </>
  );
}
