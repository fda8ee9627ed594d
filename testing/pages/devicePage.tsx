import "#app/boot/uuidFallback";
import { useEffect, useState } from "react";
import { createRoot } from "react-dom/client";
import "#app/theme.css";
import { boot } from "#app/boot/boot";
import { StorageWarning } from "#app/boot/StorageWarning";
import { UpdateBanner } from "#app/boot/UpdateBanner";
import { useShareTarget } from "#app/boot/useShareTarget";
import { AppErrorBoundary } from "#app/errors/AppErrorBoundary";
import {
  getNetworkConnected,
  minimizeApp,
  onAppActiveChange,
  onBackButton,
  onNetworkChange,
} from "#app/host/androidDevice";
import { startKioskMode, stopKioskMode } from "#app/host/kioskMode";
import { hideNativeSplash, openExternalLink, triggerHaptic } from "#app/host/nativeHost";
import { readNativeIdentity } from "#app/host/nativeIdentity";
import {
  listAndroidPrinters,
  listDesktopPrinters,
  sendToAndroidPrinter,
  sendToDesktopPrinter,
} from "#app/host/printers";
import { saveOrShareFile } from "#app/host/saveOrShareFile";
import { takeSharedFile } from "#app/host/shareTarget";
import { ActionButton } from "#app/widgets/ActionButton";

let identity: unknown;

const isAndroidPage = new URLSearchParams(location.search).has("android");
const listPrinters = isAndroidPage ? listAndroidPrinters : listDesktopPrinters;
const print = isAndroidPage ? sendToAndroidPrinter : sendToDesktopPrinter;

/** One button for each thing that the application asks of the machine; the answers are listed below. */
const requests: Record<string, () => unknown> = {
  Identidad: () => identity,
  "Abrir enlace": () => openExternalLink("https://wa.me/51999888777"),
  "Abrir archivo del equipo": () => openExternalLink("file:///etc/passwd"),
  Vibrar: () => triggerHaptic("SUCCESS"),
  "Quitar portada": hideNativeSplash,
  Impresoras: listPrinters,
  Imprimir: () =>
    print("caja", new Uint8Array([27, 64, ...new TextEncoder().encode("Pan S/ 0.30")])),
  "Guardar archivo": () =>
    saveOrShareFile({
      filename: "Ventas: enero/2025.csv",
      content: "día;total\n1;25.90\n",
      mimeType: "text/csv",
    }),
  "Activar kiosco": startKioskMode,
  "Salir del kiosco": stopKioskMode,
  Conectado: getNetworkConnected,
};

function DevicePage() {
  const [answers, setAnswers] = useState<readonly string[]>([]);
  const [isSelling, setIsSelling] = useState(false);
  const [mayReceive, setMayReceive] = useState(false);
  const [isBroken, setIsBroken] = useState(false);
  if (isBroken) throw new Error("Falta el precio del pan");

  const note = (answer: string) => setAnswers((current) => [...current, answer]);

  async function ask(name: string, request: () => unknown) {
    try {
      note(`${name}: ${JSON.stringify(await request())}`);
    } catch (error) {
      note(`${name} falló: ${error instanceof Error ? error.message : error}`);
    }
  }

  useEffect(() => {
    const write = (answer: string) => setAnswers((current) => [...current, answer]);
    const removers = [
      onBackButton(() => {
        write("Atrás");
        minimizeApp();
      }),
      onAppActiveChange((isActive) => write(isActive ? "Al frente" : "Al fondo")),
      onNetworkChange((isConnected) => write(isConnected ? "Con red" : "Sin red")),
    ];
    return () => {
      for (const remove of removers) remove();
    };
  }, []);

  useShareTarget(true, mayReceive, () => {
    const file = takeSharedFile();
    note(`Compartido: ${file?.name} ${file?.type} ${file?.size}`);
  });

  return (
    <main>
      {Object.entries(requests).map(([name, request]) => (
        <ActionButton key={name} label={name} onClick={() => ask(name, request)} />
      ))}
      <ActionButton label="Fallar" onClick={() => setIsBroken(true)} />
      <label>
        <input type="checkbox" onChange={(event) => setIsSelling(event.target.checked)} />
        Venta en curso
      </label>
      <label>
        <input type="checkbox" onChange={(event) => setMayReceive(event.target.checked)} />
        Puede recibir
      </label>
      <input aria-label="Cantidad" />
      <button type="button" data-keep-keyboard>
        Tecla 7
      </button>
      <ul aria-label="Respuestas">
        {answers.map((answer, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list only grows
          <li key={index}>{answer}</li>
        ))}
      </ul>
      <UpdateBanner hasActiveSale={isSelling} hasOpenShift={false} />
      <StorageWarning />
    </main>
  );
}

void boot({
  async initDeviceIdentity() {
    identity = await readNativeIdentity();
  },
  render() {
    const root = document.getElementById("root");
    if (!root) return;
    createRoot(root).render(
      <AppErrorBoundary>
        <DevicePage />
      </AppErrorBoundary>,
    );
  },
});
