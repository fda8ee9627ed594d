/** What must be known of a family of ticket printers. */
export interface PrinterProfile {
  readonly brand: PrinterBrand;
  readonly label: string;
  /** The number by which the printer knows a table of characters. */
  readonly codepageNumbers: Readonly<Record<CodepageId, number>>;
  readonly columns: Readonly<Record<PaperWidth, number>>;
  /** Connector, and for how long the pulse is on and off, in units of 2 ms. */
  readonly drawerPulse: { readonly pin: number; readonly onTime: number; readonly offTime: number };
  readonly cut: "partial" | "full";
  readonly feedBeforeCut: number;
  /** Dots to a module of a QR code. */
  readonly qrModuleSize: number;
}

export type PrinterBrand = "epson" | "bixolon" | "xprinter" | "generic";
export type CodepageId = "cp437" | "cp850" | "cp858";
/** In millimetres. */
export type PaperWidth = 58 | 80;

const common = {
  codepageNumbers: { cp437: 0, cp850: 2, cp858: 19 },
  columns: { 58: 32, 80: 48 },
} as const;
const slowDrawer = { pin: 0, onTime: 50, offTime: 250 };

const genericProfile: PrinterProfile = {
  ...common,
  brand: "generic",
  label: "Generica ESC/POS",
  drawerPulse: slowDrawer,
  cut: "full",
  feedBeforeCut: 4,
  qrModuleSize: 5,
};

export const printerProfiles: readonly PrinterProfile[] = [
  {
    ...common,
    brand: "epson",
    label: "Epson TM",
    drawerPulse: { pin: 0, onTime: 25, offTime: 250 },
    cut: "partial",
    feedBeforeCut: 3,
    qrModuleSize: 6,
  },
  {
    ...common,
    brand: "bixolon",
    label: "Bixolon SRP",
    drawerPulse: { pin: 0, onTime: 25, offTime: 250 },
    cut: "partial",
    feedBeforeCut: 4,
    qrModuleSize: 6,
  },
  { ...genericProfile, brand: "xprinter", label: "Xprinter" },
  genericProfile,
];

export const profileFor = (brand: PrinterBrand | undefined): PrinterProfile =>
  printerProfiles.find((profile) => profile.brand === brand) ?? genericProfile;
