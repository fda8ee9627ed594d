/*
 * Lists the devices that wait to be let in and sends the yes or no of whoever may answer. The
 * decision itself travels inside each notice as its decide function, so this component needn't
 * know whether a request or a listed terminal stands behind it. One action runs the answers and
 * reports how they went.
 */
import { ActionButton } from "#app/widgets/ActionButton";
import { SectionCard } from "#app/widgets/SectionCard";
import { tellOutcome } from "#app/widgets/tellOutcome";
import { useAction } from "#app/widgets/useAction";
import { displayDate, displayTime, limaDate } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import styles from "./DeviceNotices.module.css";
import type { DeviceNotice } from "./useDeviceAccessNotices";

interface DeviceNoticesProps {
  notices: readonly DeviceNotice[];
  /**
   * When false, the notices can still be read, but their buttons are left out.
   */
  canAnswer: boolean;
}

/** The devices that wait for an answer. */
export function DeviceNotices({ notices, canAnswer }: DeviceNoticesProps) {
  // Shared by all rows: while one answer is under way, the buttons of every notice show as busy,
  // not just those of the row that was pressed.
  const answer = useAction(async (notice: DeviceNotice, approve: boolean) => {
    await tellOutcome(() => notice.decide(approve), answerText(notice, approve));
  });
  // Has to stay below useAction, since React needs the same hooks in the same order on each
  // render, also when the last notice goes away.
  if (notices.length === 0) return null;
  return (
    <SectionCard title={`Avisos pendientes (${notices.length})`} noPadding>
      <ul className={styles.list}>
        {notices.map((notice) => (
          <li key={notice.id} className={styles.notice}>
            <div className={styles.texts}>
              <p className={styles.title}>{notice.title}</p>
              <p className={styles.detail}>
                {[notice.code, notice.person, momentText(notice.at)].filter(Boolean).join(" · ")}
              </p>
            </div>
            {canAnswer && (
              <div className={styles.buttons}>
                <ActionButton
                  label="Rechazar"
                  aria-label={`Rechazar: ${notice.title}`}
                  variant="secondary"
                  isBusy={answer.isRunning}
                  onClick={() => void answer.run(notice, false)}
                />
                <ActionButton
                  label={notice.isWaiter ? "Aprobar" : "Activar"}
                  aria-label={`${notice.isWaiter ? "Aprobar" : "Activar"}: ${notice.title}`}
                  isBusy={answer.isRunning}
                  onClick={() => void answer.run(notice, true)}
                />
              </div>
            )}
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}

/**
 * The sentence for an answer that went through. A refusal reads the same for both kinds of device;
 * only an approval tells a waiter's phone from a till.
 */
function answerText({ deviceName, isWaiter }: DeviceNotice, approve: boolean): string {
  if (!approve) return `Aviso de "${deviceName}" rechazado.`;
  return isWaiter
    ? "Teléfono del mozo aprobado como equipo de mesero."
    : `"${deviceName}" activada como caja.`;
}

/** "03/07, 14:05" */
const momentText = (at: IsoTime): string =>
  displayTime(at) && `${displayDate(limaDate(at)).slice(0, 5)}, ${displayTime(at)}`;
