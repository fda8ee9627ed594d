import { displayDateTime } from "#core/calendar";
import { ErrorReportingClient } from "./errorReportingClient";

export interface ReportContext {
  readonly tenantId?: string;
  readonly storeId?: string;
  readonly screen?: string;
  readonly user?: string;
  readonly extra?: unknown;
}

interface ReporterSettings {
  /** The error-reporting service; empty: it gets no reports. */
  readonly serviceUrl: string;
  /** The incoming webhook of the operators' chat; empty: no messages. */
  readonly webhookUrl: string;
}

/** Tells the operators about failures. Reporting never fails itself: it only writes to the console. */
export class ErrorReporter {
  isEnabled = true;
  private readonly webhookUrl: string;
  private client: ErrorReportingClient | null = null;

  constructor({ serviceUrl, webhookUrl }: ReporterSettings) {
    this.webhookUrl = webhookUrl;
    if (typeof window === "undefined" || serviceUrl === "") return;
    try {
      this.client = new ErrorReportingClient({
        endpoint: serviceUrl,
        environment: "desktop", // in every host; the service's filters rely on it
        tracesSampleRate: 0.1,
      });
    } catch (error) {
      console.warn("[Zelto Monitor] No se pudo iniciar el cliente de errores:", error);
    }
  }

  async captureException(failure: unknown, context: ReportContext = {}): Promise<void> {
    if (!this.isEnabled) return;
    const error = toError(failure);
    const { message, stack } = error;
    console.error("[Zelto Error Monitor]", {
      message,
      stack,
      context,
      timestamp: new Date().toISOString(),
    });
    await this.sendToService(error, context);
    await this.sendToChat(error, context);
  }

  private async sendToService(error: Error, context: ReportContext): Promise<void> {
    const { tenantId = "global", storeId = "default", screen = "unknown", extra } = context;
    try {
      await this.client?.captureException(error, { tags: { tenantId, storeId, screen }, extra });
    } catch (problem) {
      console.warn("[Zelto Monitor] Fallo envio al servicio de errores:", problem);
    }
  }

  private async sendToChat(error: Error, context: ReportContext): Promise<void> {
    if (this.webhookUrl === "") return;
    try {
      await fetch(this.webhookUrl, {
        method: "POST",
        headers: { "Content-Type": "application/json" },
        body: JSON.stringify(chatMessage(error, context, new Date())),
      });
    } catch (problem) {
      console.warn("[Zelto Monitor] Fallo envio a webhook:", problem);
    }
  }
}

function toError(failure: unknown): Error {
  return failure instanceof Error ? failure : new Error(String(failure));
}

function chatMessage(error: Error, context: ReportContext, now: Date) {
  const { tenantId = "Principal", storeId = "Caja", screen, user } = context;
  return {
    content: "Alerta Zelto: Se detecto una incidencia en produccion.",
    embeds: [
      {
        title: `Incidencia en ${screen || "Aplicacion"}`,
        color: 0xe11d48,
        fields: [
          { name: "Mensaje", value: error.message.slice(0, 1000) || "Sin mensaje" }, // chats refuse long fields
          { name: "Inquilino / Tienda", value: `${tenantId} / ${storeId}` },
          { name: "Usuario", value: user || "Sesion Activa" },
          { name: "Timestamp", value: displayDateTime(now) },
        ],
      },
    ],
  };
}

export const errorReporter = new ErrorReporter({
  serviceUrl: import.meta.env.VITE_ERROR_REPORTING_URL ?? "",
  webhookUrl: import.meta.env.VITE_INCIDENT_WEBHOOK_URL ?? "",
});
