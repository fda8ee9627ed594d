import { safeFileName } from "#app/host/saveOrShareFile";
import { zipStored } from "#documents/zipArchive";
import {
  type AccountingPeriod,
  declaringStoreName,
  rucOrPlaceholder,
} from "../accountingPeriodRules";
import { bundleGuide } from "./bundleGuideRules";
import { buildPurchasesRegisterCsv, buildSalesRegisterCsv } from "./registerCsvRules";
import { buildTaxSettlementCsv } from "./settlementFileRules";
import { buildSirePurchasesFile, buildSireSalesFile } from "./sireTextRules";
import { type TextFile, underscored } from "./textFileRules";

// A month's files as they leave the shop.

export interface ExportFile {
  readonly filename: string;
  readonly content: string | Uint8Array<ArrayBuffer>;
  readonly mimeType: string;
}

export const getSireVentasFile = (period: AccountingPeriod): ExportFile =>
  exportFile(buildSireSalesFile(period), "text/plain");

export const getSireComprasFile = (period: AccountingPeriod): ExportFile =>
  exportFile(buildSirePurchasesFile(period), "text/plain");

/** The register's file alone in an archive, as the portal takes it. */
export const zipForSire = (register: ExportFile): ExportFile => ({
  filename: register.filename.replace(/\.txt$/i, ".zip"),
  content: zipped([register]),
  mimeType: zipMimeType,
});

/**
 * Everything that an accountant needs for the monthly return. Stores that declare together lie in folders of their own:
 * their files have the same names.
 */
export function getFullBundle(period: AccountingPeriod): ExportFile {
  const sales = getSireVentasFile(period);
  const purchases = getSireComprasFile(period);
  const files = [
    {
      ...zipForSire(sales),
      purpose: "Archivo ZIP oficial para importar en SIRE Ventas (RVIE).",
    },
    {
      ...zipForSire(purchases),
      purpose: "Archivo ZIP oficial para importar en SIRE Compras (RCE).",
    },
    { ...sales, purpose: "Archivo plano de texto sin comprimir." },
    { ...purchases, purpose: "Archivo plano de texto sin comprimir." },
    {
      ...exportFile(buildTaxSettlementCsv(period), "text/csv"),
      purpose: "Hoja de Liquidación de Impuestos F621 en formato Excel/CSV.",
    },
    {
      ...exportFile(buildSalesRegisterCsv(period), "text/csv"),
      purpose: "Reporte detallado de ventas por cliente en formato Excel/CSV.",
    },
    {
      ...exportFile(buildPurchasesRegisterCsv(period), "text/csv"),
      purpose: "Reporte detallado de compras por proveedor en formato Excel/CSV.",
    },
  ];
  const guide = { filename: "Guia_Declaracion_Contador.txt", content: bundleGuide(period, files) };
  const ruc = rucOrPlaceholder(period.tenant);
  const month = String(period.month).padStart(2, "0");
  const name = `Paquete_Contable_${ruc}_${period.year}_${month}`;
  const storeName = declaringStoreName(period.tenant, period.otherStores);
  const folder = storeName && safeFileName(storeName).replace(/[. ]+$/, ""); // Windows opens no "Sol S.A."
  return {
    filename: safeFileName(`${folder ? `${name}_${underscored(folder)}` : name}.zip`),
    content: zipped([...files, guide], folder ? `${folder}/` : ""),
    mimeType: zipMimeType,
  };
}

const zipMimeType = "application/zip";

/** The trade name in a file's name may hold what would be a folder inside the archive. */
const exportFile = ({ filename, content }: TextFile, mimeType: string): ExportFile => ({
  filename: safeFileName(filename),
  content,
  mimeType,
});

const zipped = (files: readonly Pick<ExportFile, "filename" | "content">[], folder = "") =>
  zipStored(files.map(({ filename, content }) => ({ name: folder + filename, content })));
