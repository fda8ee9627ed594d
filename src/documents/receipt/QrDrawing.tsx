import { QrCode } from "lucide-react";
import { useMemo } from "react";
import { qrMatrix, qrPath } from "./qrMatrix";

/** A text as a QR code, as large as its place. What no code holds leaves its sign. */
export function QrDrawing({ text, label }: { text: string; label: string }) {
  const code = useMemo(() => draw(text), [text]);
  if (!code) return <QrCode size={40} />;
  return (
    <svg viewBox={`-1 -1 ${code.size + 2} ${code.size + 2}`} role="img" aria-label={label}>
      <path d={code.path} />
    </svg>
  );
}

function draw(text: string) {
  try {
    const matrix = qrMatrix(text);
    return { size: matrix.length, path: qrPath(matrix) };
  } catch (cause) {
    console.error("Error generating QR code:", cause);
    return null;
  }
}
