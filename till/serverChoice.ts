import { serverOrigin, type TillSettings } from "./tillSettings";

interface ServerChoice {
  readonly server: string;
  /** The server of the program that was started here, to which somebody may want to move the till. */
  readonly offered?: string;
}

/**
 * The server that somebody typed, else the one with which this till works. A program that comes from another server
 * doesn't move it there by itself: the cashiers' passwords would go along.
 */
export function chooseServer(
  typed: string | undefined,
  packed: string | undefined,
  { server: known, declinedServer }: TillSettings,
): ServerChoice {
  const address = typed ?? known ?? packed;
  if (!address) {
    throw new Error(
      "Falta la dirección del servidor de la tienda. Descarga Zelto otra vez desde la página /descargar de tu servidor, o ábrelo con --server https://…",
    );
  }
  const server = serverOrigin(address);
  const offered = packed && serverOrigin(packed);
  const isOpen = offered && !typed && ![server, declinedServer].includes(offered);
  return isOpen ? { server, offered } : { server };
}

/** The script of a page that only asks whether the till moves to the server `offered`. */
export const serverQuestion = (server: string, offered: string): string =>
  `(${askForServer})(${JSON.stringify({ server, offered })});`;

/** Runs in the page, so it can use nothing of this file. */
function askForServer(question: { server: string; offered: string }): void {
  const host = window as unknown as {
    __TAURI_INTERNALS__: { invoke(command: string, args: object): Promise<unknown> };
  };
  const button = (text: string, accepts: boolean, look: string) => {
    const made = document.createElement("button");
    made.textContent = text;
    made.style.cssText = `font: inherit; font-weight: 600; min-height: 48px; margin: 8px; padding: 8px 24px; border-radius: 12px; ${look}`;
    made.onclick = async () => {
      const answer = host.__TAURI_INTERNALS__.invoke("choose_server", { accepts });
      await answer.catch(() => {}); // not remembered: the next start asks again
      location.reload();
    };
    return made;
  };
  document.addEventListener("DOMContentLoaded", () => {
    const text = document.createElement("h1");
    text.textContent = `Esta caja trabaja con ${question.server}. ¿Cambiarla a ${question.offered}?`;
    text.style.cssText = "font-size: 24px; max-width: 40rem; margin: 64px auto 24px";
    document.body.style.cssText =
      "font: 17px/1.4 system-ui; text-align: center; padding: 16px; color: #16211b; background: #f3f4ef";
    document.body.append(
      text,
      button("No, seguir como está", false, "color: #fff; background: #0a6847; border: 0"),
      button("Sí, cambiarla", true, "color: #16211b; background: #fff; border: 1px solid #bfc5ba"),
    );
  });
}
