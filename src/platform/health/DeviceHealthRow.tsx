/*
 * Shows one till: its status, when it last reported, its version, its open alerts and what still
 * waits to be sent. Everything is derived from the props, with no state of its own. The status
 * decides the badge, while the alerts are listed separately with the time since they were opened.
 */
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import { minutesAgoText, minutesSince } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import {
  alertsOfTerminal,
  appPlatformLabels,
  type DeviceSyncHealth,
  type SyncAlert,
  syncAlertLabels,
} from "../syncHealthRules";
import styles from "./DeviceHealthRow.module.css";
import {
  type DeviceStatus,
  deviceHealthStatus,
  deviceStatusLabels,
  type PublishedVersions,
  versionStatus,
} from "./healthFilterRules";

interface DeviceHealthRowProps {
  device: DeviceSyncHealth;
  /**
   * May hold alerts of other tills; the row picks out its own by terminal id. The kind serves as
   * React key, so a till should not have two alerts of the same kind.
   */
  alerts: readonly SyncAlert[];
  published: PublishedVersions;
  /**
   * Milliseconds, passed in by the parent so that all rows measure from the same instant.
   */
  now: number;
}

/**
 * The Record type demands a colour for each status, so a new status does not compile until it gets
 * one.
 */
const statusVariants: Readonly<Record<DeviceStatus, StatusVariant>> = {
  ALERT: "warning",
  OK: "success",
  NO_REPORT: "neutral",
};

/** A till, and what it holds back. */
export function DeviceHealthRow({ device, alerts, published, now }: DeviceHealthRowProps) {
  const { deviceName, tradeName, reportedAt, lastPushMs, lastError } = device;
  const status = deviceHealthStatus(device, alerts);
  // Accepts null because a till may have no such time. The figures call it even then, and Figure
  // leaves the text out when nothing is waiting.
  const ago = (time: IsoTime | null) => minutesAgoText(minutesSince(time ?? "", now));
  return (
    <article aria-label={`${tradeName} ${deviceName}`} className={styles.device}>
      <header>
        <p>
          <strong>{deviceName}</strong> {tradeName}
        </p>
        <StatusBadge variant={statusVariants[status]}>{deviceStatusLabels[status]}</StatusBadge>
      </header>
      <p className={styles.soft}>
        {`Informo ${ago(reportedAt)}${lastPushMs === null ? "" : ` - ultimo envio ${lastPushMs} ms`}`}
      </p>
      <VersionLine device={device} published={published} />
      {alertsOfTerminal(device.terminalId, alerts).map(({ kind, openedAt }) => (
        <p key={kind} className={styles.alert}>
          {`${syncAlertLabels[kind]} (${ago(openedAt).replace("hace ", "desde hace ")})`}
        </p>
      ))}
      <dl className={styles.figures}>
        <Figure
          label="Ventas sin subir"
          value={device.pendingSales}
          detail={ago(device.oldestPendingSaleAt)}
        />
        <Figure
          label="Cambios sin subir"
          value={device.pendingChanges}
          detail={ago(device.pendingChangesSince)}
        />
        <Figure label="Cola de envio" value={device.pendingQueue} />
        <Figure
          label="SUNAT en espera"
          value={device.sunatPending}
          detail={ago(device.oldestSunatAt)}
        />
      </dl>
      {lastError && <p className={styles.error}>{`Ultimo error: ${lastError}`}</p>}
    </article>
  );
}

function VersionLine({ device, published }: Pick<DeviceHealthRowProps, "device" | "published">) {
  const { appPlatform, appVersion } = device;
  // Both are needed: the platform picks the label and the published version to compare with, and
  // the version is what gets compared.
  if (!appPlatform || !appVersion) {
    return <p className={styles.soft}>Version sin dato: usa una anterior que no la informa</p>;
  }
  // A status that is neither CURRENT nor OUTDATED gets no badge, just the platform and version.
  const status = versionStatus(device, published);
  return (
    <p className={styles.soft}>
      {appPlatformLabels[appPlatform]} {appVersion}{" "}
      {status === "CURRENT" && <StatusBadge variant="success">Actualizado</StatusBadge>}
      {status === "OUTDATED" && (
        <>
          <StatusBadge variant="warning">Desactualizado</StatusBadge>{" "}
          {`Publicada ${published[appPlatform]}`}
        </>
      )}
    </p>
  );
}

interface FigureProps {
  label: string;
  value: number;
  detail?: string;
}

/**
 * A detail shows only above 0, so an age is never printed beside an empty count. React writes the
 * boolean of a data attribute as text, so `data-waits` is present as "false" too, and a style has
 * to match its value.
 */
const Figure = ({ label, value, detail }: FigureProps) => (
  <div data-waits={value > 0}>
    <dt>{label}</dt>
    <dd>
      {value} {value > 0 && detail && <span>{detail}</span>}
    </dd>
  </div>
);
