import { useState } from "react";
import { createRoot } from "react-dom/client";
import "#app/theme.css";
import { CameraScanButton } from "#app/scanner/CameraScanButton";

const unknownProduct = "7750000000014";

/** A count that adds every product it sees, but one that it doesn't know. */
function CameraPage() {
  const [codes, setCodes] = useState<readonly string[]>([]);

  function addProduct(code: string) {
    if (code === unknownProduct) return { ok: false, message: "Ese producto no existe." };
    setCodes((current) => [...current, code]);
    return { ok: true, message: `Agregado: ${code}` };
  }

  return (
    <main>
      <CameraScanButton mode="SINGLE" label="Leer uno" onCode={addProduct} />
      <CameraScanButton mode="CONTINUOUS" label="Leer varios" onCode={addProduct} />
      <ul aria-label="Leídos">
        {codes.map((code, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same code may be read twice; the list only grows
          <li key={index}>{code}</li>
        ))}
      </ul>
    </main>
  );
}

const root = document.getElementById("root");
if (root) createRoot(root).render(<CameraPage />);
