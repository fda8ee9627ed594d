import type { IsoTime, TenantId, UserId } from "./ids";

/** One store with its settings. A branch names the root store of its business in `parentTenantId`. */
export interface Tenant {
  readonly id: TenantId;
  readonly parentTenantId?: TenantId | null;
  readonly isBranch?: boolean;
  /** A business that only tries things out. Absent counts as a real one, except for its document types. */
  readonly isSandbox?: boolean;
  readonly createdAt: IsoTime;
  readonly updatedAt: IsoTime;

  /** Legal name (razón social). */
  readonly businessName: string;
  readonly tradeName?: string;
  /** The name of this store within the business. */
  readonly storeName?: string;
  /** Shown inside the application in place of the trade name. */
  readonly appName?: string;
  /** RUC: 11 digits, or empty. */
  readonly taxId?: string;
  readonly address?: string;
  readonly city?: string;
  readonly phone?: string;
  readonly ticketSlogan?: string;
  readonly ticketFooter?: string;
  readonly paperWidth?: "80mm" | "58mm";
  /** The logo as a data URL. */
  readonly logoUrl?: string;
  readonly brandColor?: "amber" | "blue" | "emerald" | "rose" | "purple" | "stone";
  readonly currencySymbol?: string;

  readonly businessType?: BusinessType;
  /** Empty or absent: the business type decides. */
  readonly activeModules?: readonly string[];

  readonly igvSchedule?: readonly IgvPeriod[];
  readonly sunatEnvironment?: SunatEnvironment;
  /** "LIVE" once electronic documents are real. Only the backend sets it. */
  readonly sunatBillingMode?: string;
  /** When the certificate ends that the store's documents are signed with. Only the backend sets it. */
  readonly sunatCertificateExpiresAt?: IsoTime | null;

  readonly enableDualCurrency?: boolean;
  readonly exchangeRateBuy?: number;
  readonly exchangeRateSell?: number;
  /** Anything but "BLOCK" allows selling without stock. */
  readonly negativeStockPolicy?: "ALLOW" | "BLOCK";
  readonly negativeStockAlertDays?: number;
  readonly creditOverdueDays?: number;
  readonly cashierPermissions?: Readonly<Partial<Record<GuardedAction, ApprovalPolicy>>>;

  /** 40 hexadecimal digits behind the 4-digit void codes, on the main store of the business. */
  readonly voidCodeSecret?: string;
  readonly voidCodeIssuedBy?: UserId;
  readonly voidCodeIssuedByName?: string;
  readonly voidCodeIssuedAt?: IsoTime;

  readonly kitchenDelivery?: "SCREEN" | "KITCHEN_PRINTER" | "CASH_PRINTER";
  readonly sendsToKitchen?: boolean;
  readonly serviceSettings?: {
    readonly unclaimedDays: number;
    readonly abandonDays: number;
    readonly conditions?: string;
  };
  readonly comboEvents?: readonly {
    readonly id: string;
    readonly name: string;
    readonly date: string;
    readonly kind: string;
  }[];
}

export type BusinessType =
  | "PANADERIA"
  | "BODEGA"
  | "FERRETERIA"
  | "CAFETERIA"
  | "RESTAURANTE"
  | "FARMACIA"
  | "LIBRERIA"
  | "TECNOLOGIA"
  | "MECANICA"
  | "GENERAL";

export type SunatEnvironment = "BETA" | "PRODUCCION" | "SIMULACION";

/** An IGV rate and the days on which it holds. */
export interface IgvPeriod {
  readonly validFrom: string;
  readonly validUntil: string | null;
  readonly rate: string;
  readonly note?: string;
}

/** What a cashier may need an administrator's yes for. */
export type GuardedAction =
  "CANCEL_SALE" | "CHANGE_PAYMENT" | "CASH_WITHDRAWAL" | "OPENING_MISMATCH";

export type ApprovalPolicy = "FREE" | "APPROVAL";
