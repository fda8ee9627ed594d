import {
  CirclePlay,
  Globe,
  History,
  Monitor,
  Pencil,
  Smartphone,
  Trash2,
  Utensils,
  Wallet,
} from "lucide-react";
import { platformLabel } from "#access/deviceAccess/deviceScreenRules";
import { isWaiterClass } from "#access/deviceState/chargingRules";
import { waiterDeviceName } from "#access/notifications/deviceAccessRequestRules";
import { hasSalonModule } from "#admin/modules/storeModuleRules";
import { ActionMenu, type MenuItem } from "#app/widgets/ActionMenu";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { IconButton } from "#app/widgets/IconButton";
import { IconWell } from "#app/widgets/IconWell";
import type { IconComponent } from "#app/widgets/icon";
import { ListSection } from "#app/widgets/ListSection";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { minutesAgoText, minutesSince } from "#core/calendar";
import type { Tenant } from "#core/db/records/tenant";
import { cajaStatusLabel, seriesLabel, type Terminal } from "../cajaRules";
import styles from "./CajaList.module.css";
import type { CajasOverview } from "./useCajasOverview";

export interface CajaActions {
  /** Missing where nobody may look into the shifts. */
  readonly viewShifts: ((caja: Terminal) => void) | undefined;
  readonly toggleWaiter: (caja: Terminal) => void;
  readonly rename: (caja: Terminal) => void;
  readonly reactivate: (caja: Terminal) => void;
  readonly deactivate: (caja: Terminal) => void;
}

interface CajaListProps {
  store: Tenant;
  cajas: readonly Terminal[];
  cajasOverview: CajasOverview;
  thisDevice: Terminal;
  /** The person runs the tills of this store. */
  isManaged: boolean;
  actions: CajaActions;
}

/** The tills of one store. */
export function CajaList(props: CajaListProps) {
  const { store, cajas, thisDevice, actions } = props;
  const { overview, shiftsByTerminal, now, nameOf } = props.cajasOverview;
  const name = workplaceDisplayName(store, "Tienda"); // branches often share the business's name
  const items = (caja: Terminal) => (props.isManaged ? menuOf(caja, store, actions) : []);

  const badges = (caja: Terminal) => (
    <>
      {caja.id === thisDevice.id && <StatusBadge variant="brand">Este equipo</StatusBadge>}
      {isWaiterClass(caja.deviceClass) && (
        <StatusBadge variant="info">{waiterDeviceName(nameOf(caja.waiterUserId))}</StatusBadge>
      )}
    </>
  );
  const status = (caja: Terminal) => {
    const { label, tone } = cajaStatusLabel(caja, shiftsByTerminal.get(caja.id), now);
    return <StatusBadge variant={tone}>{label}</StatusBadge>;
  };
  const lastSeen = (caja: Terminal) => minutesAgoText(minutesSince(caja.lastSeenAt, now));

  const columns: readonly Column<Terminal>[] = [
    {
      title: "Caja",
      cell: (caja) => (
        <div className={styles.caja}>
          <PlatformIcon caja={caja} />
          <div>
            <CellLines
              isBold
              title={
                <span className={styles.name}>
                  {caja.deviceName} {badges(caja)}
                </span>
              }
              detail={systemText(caja)}
            />
          </div>
        </div>
      ),
    },
    { title: "Serie", cell: (caja) => seriesLabel(overview, caja) ?? "–" },
    { title: "Estado", cell: status },
    { title: "Última actividad", isWideOnly: true, cell: lastSeen },
    {
      title: "Acciones",
      isTitleHidden: true,
      isNumeric: true,
      cell: (caja) => (
        <div className={styles.actions}>
          {actions.viewShifts && !caja.isUnfetched && (
            <IconButton
              icon={History}
              label={`Ver turnos de ${caja.deviceName}`}
              title="Ver turnos"
              onClick={() => actions.viewShifts?.(caja)}
            />
          )}
          <Menu caja={caja} items={items(caja)} />
        </div>
      ),
    },
  ];

  return (
    <ListSection title={name} detail={cajas.length === 1 ? "1 caja" : `${cajas.length} cajas`}>
      <RecordList
        label={`Cajas de ${name}`}
        items={cajas}
        keyOf={({ id }) => id}
        columns={columns}
        phoneRow={(caja) => ({
          leading: <PlatformIcon caja={caja} />,
          title: caja.deviceName,
          subtitle: [seriesLabel(overview, caja), lastSeen(caja)].filter(Boolean).join(" · "),
          more: (
            <>
              <span className={styles.phoneStatus}>{status(caja)}</span>
              {badges(caja)}
            </>
          ),
          actions: <Menu caja={caja} items={[...shiftItem(caja, actions), ...items(caja)]} />,
        })}
        empty={<SectionCard>Esta tienda aún no tiene cajas activadas.</SectionCard>}
      />
    </ListSection>
  );
}

const Menu = ({ caja, items }: { caja: Terminal; items: readonly MenuItem[] }) =>
  items.length > 0 && <ActionMenu label={`Acciones para ${caja.deviceName}`} items={items} />;

const shiftItem = (caja: Terminal, { viewShifts }: CajaActions): MenuItem[] =>
  viewShifts && !caja.isUnfetched
    ? [{ label: "Ver turnos", icon: History, onSelect: () => viewShifts(caja) }]
    : [];

function menuOf(caja: Terminal, store: Tenant, actions: CajaActions): MenuItem[] {
  const remove = { icon: Trash2, isDanger: true, onSelect: () => actions.deactivate(caja) };
  if (caja.isUnfetched) return [{ ...remove, label: "Quitar" }];
  const isWaiter = isWaiterClass(caja.deviceClass);
  const hasWaiters =
    caja.status === "APPROVED" && hasSalonModule(store.businessType, store.activeModules);
  return [
    { label: "Renombrar", icon: Pencil, onSelect: () => actions.rename(caja) },
    ...(hasWaiters
      ? [
          {
            label: isWaiter ? "Volver caja" : "Volver equipo de mesero",
            icon: isWaiter ? Wallet : Utensils,
            onSelect: () => actions.toggleWaiter(caja),
          },
        ]
      : []),
    ...(caja.status === "SUSPENDED"
      ? [{ label: "Reactivar", icon: CirclePlay, onSelect: () => actions.reactivate(caja) }]
      : []),
    { ...remove, label: caja.status === "REVOKED" ? "Quitar" : "Desactivar" },
  ];
}

const platformIcons: Readonly<Record<string, IconComponent>> = {
  DESKTOP: Monitor,
  ANDROID: Smartphone,
};

const PlatformIcon = ({ caja }: { caja: Terminal }) => (
  <IconWell icon={platformIcons[caja.platform ?? ""] ?? Globe} />
);

function systemText({ platform, osInfo, browserInfo }: Terminal): string {
  if (platform === "DESKTOP") return osInfo || platformLabel(platform);
  if (platform === "ANDROID") return "Android";
  return ["Navegador", browserInfo].filter(Boolean).join(" · ");
}
