interface PageOptions {
  /** Null where only the till's own window knows it. */
  readonly key: string | null;
  /** Null where the page comes from the shop's server itself. */
  readonly server: string | null;
  /** Whether the program ends with the last page. */
  readonly tellsPresence: boolean;
}

/** The script that makes a page run inside this host. It comes before all others of the page. */
export const pageScript = (options: PageOptions): string =>
  `(${installHost})(${JSON.stringify(options)});`;

/** Runs in the page, so it can use nothing of this file. */
function installHost({ key: givenKey, server, tellsPresence }: PageOptions): void {
  const keptAs = "zelto.llave";
  const keyInAddress = new URLSearchParams(location.hash.slice(1)).get("llave");
  if (keyInAddress) {
    sessionStorage.setItem(keptAs, keyInAddress);
    history.replaceState(null, "", location.pathname + location.search);
  }
  const key = givenKey ?? sessionStorage.getItem(keptAs);

  const ask = (path: string, args: unknown = {}) =>
    fetch(`/equipo/${path}`, {
      method: "POST",
      headers: { "Content-Type": "application/json", "X-Zelto-Key": key ?? "" },
      body: JSON.stringify(args),
    });

  /** The application waits for its identity before anything else. Without one it would become another device. */
  function stayClosed(reason: string): Promise<never> {
    const show = () => {
      document.body.textContent = reason;
      document.body.style.cssText = "font: 17px/1.4 system-ui; padding: 32px; text-align: center";
    };
    if (document.readyState === "loading") document.addEventListener("DOMContentLoaded", show);
    else show();
    return new Promise(() => {});
  }

  let hasStarted = false;
  const sayIfEmpty = () => {
    if (hasStarted || !document.getElementById("root")) return;
    void stayClosed("Esta versión de Zelto no abre. Ciérralo y vuelve a abrirlo.");
  };

  async function invoke(command: string, args: unknown): Promise<unknown> {
    hasStarted = true;
    if (!key) return stayClosed("Abre Zelto con su icono.");
    try {
      const response = await ask(`comandos/${command}`, args);
      const answer = await response.json();
      if (!response.ok) throw answer.error;
      if (command !== "update_install") return answer.value;
      location.reload();
      return new Promise(() => {});
    } catch (error) {
      const reason = typeof error === "string" ? error : "Zelto no responde. Ciérralo y ábrelo.";
      if (command === "device_identity") return stayClosed(reason);
      throw reason;
    }
  }

  async function tellPresence(): Promise<void> {
    for (;;) {
      await ask("presencia")
        .then((answer) => answer.text()) // it ends with the page or with the program
        .catch(() => {});
      await new Promise((resolve) => setTimeout(resolve, 1000));
    }
  }

  Object.assign(window, { __TAURI_INTERNALS__: { invoke }, zeltoServer: server ?? undefined });
  if (!tellsPresence || !key) return;
  void tellPresence();
  // By then all scripts of the application have run.
  addEventListener("load", () => setTimeout(sayIfEmpty, 10_000));
}
