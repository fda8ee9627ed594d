import { X } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import type { Terminal } from "#access/terminals/cajaRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { listedStoreName } from "#app/widgets/displayNameRules";
import { IconButton } from "#app/widgets/IconButton";
import { Overlay } from "#app/widgets/Overlay";
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import { useUnsavedDialog } from "#app/widgets/useUnsavedDialog";
import type { TenantId } from "#core/db/records/ids";
import type { IgvPeriod } from "#core/db/records/tenant";
import { IgvScheduleView } from "#einvoice/IgvScheduleView";
import { RecentActivity } from "../activity/RecentActivity";
import { moduleCatalog } from "../moduleCatalogRules";
import styles from "./BusinessDrawer.module.css";
import { type Business, devicesOfBusiness, tenantName } from "./directoryRules";
import { IgvScheduleEditor } from "./IgvScheduleEditor";

interface BusinessDrawerProps {
  business: Business;
  devices: readonly Terminal[];
  /** A store is on its way to this computer. */
  isEntering: boolean;
  onClose: () => void;
  onEnter: (storeId: TenantId) => void;
  onSaveIgvSchedule: (schedule: readonly IgvPeriod[], reason: string) => Promise<void>;
  onEditModules: () => void;
  onRemoveDevice: (device: Terminal) => void;
}

const deviceStatuses: Readonly<Record<Terminal["status"], readonly [string, StatusVariant]>> = {
  APPROVED: ["Autorizado", "success"],
  PENDING: ["Pendiente", "warning"],
  SUSPENDED: ["Pausado", "neutral"],
  REVOKED: ["Revocado", "danger"],
};

const unfetchedStatus = ["Autorizado, sin recoger", "info"] as const;

/** Everything that the platform's owner administers of one business. */
export function BusinessDrawer(props: BusinessDrawerProps) {
  const { business, devices, onClose, onEnter } = props;
  const { root, branches } = business;
  const { storeId } = useSession();
  const id = useId();
  const [igvEditor, setIgvEditor] = useState<"CLOSED" | "OPEN" | "TYPED">("CLOSED");
  const { guard, question } = useUnsavedDialog(igvEditor === "TYPED", onClose);
  const stores = [root, ...branches];
  const own = devicesOfBusiness(business, devices);
  const modules = moduleCatalog.filter(({ key }) => root.activeModules?.includes(key));
  const storeName = (ofDevice: TenantId | null) => {
    const store = stores.find((each) => each.id === ofDevice);
    return store ? listedStoreName(store, stores) : "Sin tienda";
  };

  return (
    <Overlay
      labelledBy={id}
      onClose={guard.onLeave}
      ignoresClicksBeside={guard.ignoresClicksBeside}
      className={styles.overlay}
    >
      <section className={styles.panel}>
        <header className={styles.header}>
          <div>
            <h2 id={id} aria-label={`Detalle de ${tenantName(root)}`}>
              {tenantName(root)}
            </h2>
            <p>{`${root.businessName} · RUC ${root.taxId || "-"}`}</p>
            <p>
              {root.phone && <a href={`tel:${root.phone}`}>{root.phone}</a>}{" "}
              {[root.address, root.city].filter(Boolean).join(", ")}
            </p>
          </div>
          <IconButton icon={X} label="Cerrar" onClick={guard.onLeave} />
        </header>
        <div className={styles.body}>
          <DetailSection
            title="Tasa de IGV"
            onChange={igvEditor === "CLOSED" ? () => setIgvEditor("OPEN") : undefined}
          >
            <IgvScheduleView schedule={root.igvSchedule} />
            {igvEditor !== "CLOSED" && (
              <div onInput={() => setIgvEditor("TYPED")}>
                <IgvScheduleEditor
                  initial={root.igvSchedule}
                  onSave={props.onSaveIgvSchedule}
                  onCancel={() => setIgvEditor("CLOSED")}
                />
              </div>
            )}
          </DetailSection>
          <DetailSection title={`Tiendas (${stores.length})`}>
            <ul>
              {stores.map((store) => (
                <li key={store.id}>
                  <div>
                    <strong>{listedStoreName(store, stores)}</strong>
                    <p>
                      {store === root ? "Principal" : "Sucursal"} ·{" "}
                      {store.address || store.city || "Sin direccion"}
                    </p>
                  </div>
                  <ActionButton
                    label="Ingresar"
                    aria-label={`Ingresar a ${listedStoreName(store, stores)}`}
                    size="sm"
                    variant="secondary"
                    isBusy={props.isEntering}
                    disabled={store.id === storeId}
                    onClick={() => onEnter(store.id)}
                  />
                </li>
              ))}
            </ul>
          </DetailSection>
          <DetailSection title={`Equipos (${own.length})`}>
            {own.length === 0 && <p>Sin equipos vinculados.</p>}
            <ul>
              {own.map((device) => {
                const [label, variant] = device.isUnfetched
                  ? unfetchedStatus
                  : (deviceStatuses[device.status] ?? deviceStatuses.REVOKED);
                return (
                  <li key={device.id}>
                    <div>
                      <strong>{device.deviceName}</strong>
                      <p>{storeName(device.tenantId)}</p>
                    </div>
                    <StatusBadge variant={variant}>{label}</StatusBadge>
                    <ActionButton
                      label="Quitar"
                      aria-label={`Quitar ${device.deviceName}`}
                      size="sm"
                      variant="secondary"
                      onClick={() => props.onRemoveDevice(device)}
                    />
                  </li>
                );
              })}
            </ul>
          </DetailSection>
          <DetailSection title={`Modulos (${modules.length})`} onChange={props.onEditModules}>
            {modules.length === 0 ? (
              <p>Usa los modulos por defecto de su giro.</p>
            ) : (
              <p className={styles.chips}>
                {modules.map(({ key, label }) => (
                  <StatusBadge key={key} dot={false}>
                    {label}
                  </StatusBadge>
                ))}
              </p>
            )}
          </DetailSection>
          <DetailSection title="Actividad reciente">
            <RecentActivity tenantId={root.id} />
          </DetailSection>
        </div>
      </section>
      {question}
    </Overlay>
  );
}

interface DetailSectionProps {
  title: string;
  /** Opens what changes it. */
  onChange?: (() => void) | undefined;
  children: ReactNode;
}

const DetailSection = ({ title, onChange, children }: DetailSectionProps) => (
  <section aria-label={title} className={styles.section}>
    <h3>
      {title}
      {onChange && (
        <ActionButton label="Cambiar" size="sm" variant="secondary" onClick={onChange} />
      )}
    </h3>
    {children}
  </section>
);
