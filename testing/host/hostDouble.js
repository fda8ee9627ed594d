// A double of the native hosts, for the browser: put it on the page before the application and the
// real bridge packages talk to it. It keeps what a host keeps (identity, kiosk lock, printed paper)
// in the browser profile, so that a reloaded page is still the same till.
//
//   <script>window.hostDoubleOptions = { kind: "desktop" };</script>
//   <script src="/testing/host/hostDouble.js"></script>
//
// Browser tests use installDesktopHost and installAndroidHost of playwrightHosts.ts. On the console,
// `hostDouble` shows what the application asked for: hostDouble.calls, hostDouble.printedText().
(() => {
  const options = { kind: "desktop", ...window.hostDoubleOptions };

  const kept = {
    read(name, initial) {
      const text = localStorage.getItem(`hostDouble.${name}`);
      if (text !== null) return JSON.parse(text);
      return this.write(name, initial());
    },
    write(name, value) {
      localStorage.setItem(`hostDouble.${name}`, JSON.stringify(value));
      return value;
    },
  };

  const double = {
    kind: options.kind,
    /** Everything the application asked for, oldest first: { name, args }. */
    calls: [],
    /** Set an operation's name to a text and it fails with it: failures["update_install"] = "Sin espacio". */
    failures: { ...options.failures },
    /** The update that `update_check` finds, for example { version: "1.2.4" }. */
    update: options.update ?? null,
    printers: options.printers ?? [
      {
        id: "caja",
        name: "Ticketera Caja",
        connection: options.kind === "desktop" ? "usb" : "bluetooth",
      },
      { id: "cocina", name: "Ticketera Cocina", connection: "bluetooth" },
    ],
    isConnected: true,
    /** The file last shared into the application: { mimeType, data } with data in Base64. */
    sharedFile: options.sharedFile ?? null,
    /** Files written by the application, by path, in Base64. */
    files: {},

    /** Printed jobs, oldest first: { printerId, data }, data as numbers 0 to 255. */
    get printed() {
      return kept.read("printed", () => []);
    },
    /** What can be read on the paper: the bytes without their control codes. */
    printedText() {
      return double.printed.map((job) => readableText(job.data)).join("\n--- corte ---\n");
    },
    /** Fires an event of the Android host: emit("App", "backButton"). */
    emit(plugin, event, data = {}) {
      for (const listener of [...listeners.values()]) {
        if (listener.plugin === plugin && listener.event === event) listener.callback(data);
      }
    },
    listenerCount(plugin, event) {
      return [...listeners.values()].filter(
        (listener) => listener.plugin === plugin && listener.event === event,
      ).length;
    },
  };

  const operations = {
    device_identity: () => kept.read("identity", newIdentity),
    open_external: () => null,
    update_check: () => {
      const installed = kept.read("installedVersion", () => null);
      return double.update?.version === installed ? null : double.update;
    },
    update_install: () => {
      kept.write("installedVersion", double.update?.version ?? null);
      location.reload();
    },
    printer_list: () => double.printers,
    printer_send: print,

    "App.minimizeApp": () => {},
    "Filesystem.writeFile": ({ path, data }) => {
      double.files[path] = data;
      return { uri: `file:///cache/${path}` };
    },
    "Haptics.impact": () => {},
    "Haptics.notification": () => {},
    "Keyboard.hide": () => {},
    "Network.getStatus": () => ({
      connected: double.isConnected,
      connectionType: double.isConnected ? "wifi" : "none",
    }),
    "Share.share": () => ({ activityType: "" }),
    "SplashScreen.hide": () => {},
    "StatusBar.setBackgroundColor": () => {},
    "StatusBar.setStyle": () => {},
    "ZeltoDevice.identity": () => kept.read("identity", newIdentity),
    "ZeltoKiosk.start": () => kept.write("kiosk", { active: true, deviceOwner: false }),
    "ZeltoKiosk.status": () => kept.read("kiosk", () => ({ active: false, deviceOwner: false })),
    "ZeltoKiosk.stop": () => kept.write("kiosk", { active: false, deviceOwner: false }),
    "ZeltoPrinter.list": () => ({ printers: double.printers }),
    "ZeltoPrinter.send": print,
    "ZeltoShareTarget.consume": () => {
      const file = double.sharedFile ?? {};
      double.sharedFile = null;
      return file;
    },
  };

  /** Answers like a host: later, and with a failure where one was asked for. */
  async function run(name, args = {}) {
    double.calls.push({ name, args });
    await new Promise((resolve) => setTimeout(resolve, 0));
    if (name in double.failures) throw new Error(double.failures[name]);
    if (!(name in operations)) throw new Error(`The host double doesn't know ${name}`);
    return operations[name](args);
  }

  function print({ printerId, data }) {
    if (!double.printers.some((printer) => printer.id === printerId)) {
      throw new Error("La impresora no responde");
    }
    const job = { printerId, data: Array.from(data) };
    kept.write("printed", [...double.printed, job].slice(-20));
    console.info(`[hostDouble] ${printerId}:\n${readableText(job.data)}`);
  }

  function readableText(bytes) {
    const text = String.fromCharCode(...bytes);
    // Roughly, for the eye: a command is ESC or GS, one letter and perhaps a small number.
    // biome-ignore lint/suspicious/noControlCharactersInRegex: printers are told with control characters
    return text.replace(/[\x1b\x1d].[\x00-\x1f]?|[\x00-\x09\x0b-\x1f]/g, "");
  }

  function newIdentity() {
    const bytes = crypto.getRandomValues(new Uint8Array(48));
    bytes[6] = (bytes[6] & 0x0f) | 0x40;
    bytes[8] = (bytes[8] & 0x3f) | 0x80;
    const hex = Array.from(bytes.slice(0, 16), (byte) => byte.toString(16).padStart(2, "0")).join(
      "",
    );
    return {
      deviceId: hex.replace(/(.{8})(.{4})(.{4})(.{4})(.{12})/, "$1-$2-$3-$4-$5"),
      secret: btoa(String.fromCharCode(...bytes.slice(16)))
        .replaceAll("+", "-")
        .replaceAll("/", "_")
        .replaceAll("=", ""),
    };
  }

  const listeners = new Map();
  let lastCallbackId = 0;

  function installDesktop() {
    // The desktop shell refuses with a bare text.
    const invoke = (command, args) =>
      run(command, args).catch((error) => Promise.reject(error.message));
    window.__TAURI_INTERNALS__ = { invoke };
  }

  function installAndroid() {
    const withListeners = ["App", "Keyboard", "Network", "ZeltoShareTarget"];
    const plugins = new Map();
    for (const operation of Object.keys(operations)) {
      const [plugin, method] = operation.split(".");
      if (!method || options.missingPlugins?.includes(plugin)) continue;
      const methods = plugins.get(plugin) ?? [];
      plugins.set(plugin, [...methods, { name: method, rtype: "promise" }]);
    }
    for (const plugin of withListeners) {
      for (const name of ["addListener", "removeListener"]) {
        plugins.get(plugin)?.push({ name, rtype: "callback" });
      }
    }

    window.androidBridge = { postMessage() {} };
    window.Capacitor = {
      PluginHeaders: Array.from(plugins, ([name, methods]) => ({ name, methods })),
      nativePromise: (plugin, method, args) => run(`${plugin}.${method}`, args),
      async nativeCallback(plugin, method, args, callback) {
        await new Promise((resolve) => setTimeout(resolve, 0));
        if (method === "removeListener") {
          listeners.delete(args.callbackId);
          return undefined;
        }
        lastCallbackId += 1;
        const id = String(lastCallbackId);
        listeners.set(id, { plugin, event: args.eventName, callback });
        return id;
      },
    };
  }

  window.hostDouble = double;
  if (options.kind === "android") installAndroid();
  else installDesktop();
})();
