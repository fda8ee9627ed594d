import { PackageOpen, Plus } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { FailedState } from "#app/widgets/FailedState";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { Photo } from "#app/widgets/Photo";
import { ProgressBar } from "#app/widgets/ProgressBar";
import { SearchAllButton } from "#app/widgets/SearchAllButton";
import { SectionCard } from "#app/widgets/SectionCard";
import { localDb } from "#core/db/localDatabase";
import { photoName } from "#core/db/photos";
import styles from "./muestrario.module.css";

const colours = [
  ["ink", "ink-soft", "ink-faint", "ground", "paper", "sunk", "line", "line-strong"],
  ["brand", "brand-deep", "brand-wash", "sun", "sun-wash"],
  ["success", "success-wash", "warning", "warning-wash"],
  ["danger", "danger-wash", "info", "info-wash"],
].flat();

const picture = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 88 88"><rect width="88" height="88" fill="#f7e6c8"/>
  <ellipse cx="44" cy="48" rx="30" ry="19" fill="#c98a3d"/>
  <path d="M30 38l6 12M42 35l6 13M54 37l5 11" stroke="#f7e6c8" stroke-width="4"/></svg>`,
)}`;
/** As a product names its photo, which lies beside it. */
const namedPicture = photoName(picture);
void localDb.photos.put({ name: namedPicture, content: picture });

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
          <EmptyState
            icon={PackageOpen}
            title="No se encontraron productos"
            action={<SearchAllButton search="pan" isWhole={false} onSearchAll={() => {}} />}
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
      <SectionCard title="Fotos">
        <div className={styles.row}>
          <span className={styles.picture}>
            <Photo source={namedPicture} alt="Pan francés" />
          </span>
          <span className={styles.picture}>
            <Photo source={photoName("")} />
          </span>
        </div>
      </SectionCard>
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
