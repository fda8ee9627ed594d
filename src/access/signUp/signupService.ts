import { buildConsentItems, type ConsentSelection, consentItems } from "#admin/legal/consents";
import { recordLegalConsents } from "#admin/legal/recordLegalConsents";
import { type Answer, failed } from "#core/answer";
import type { TenantId } from "#core/db/records/ids";
import { type BackendClient, backendClient } from "#core/device/backendClient";
import { collectDeviceInfo } from "#core/device/deviceInfo";
import { readDeviceState } from "#core/device/deviceState";
import { isNetworkFailure } from "#core/device/networkFailure";
import { normalizeEmail } from "#core/emailRules";
import { normalizeMobile } from "#core/mobileRules";
import { defaultDeviceName } from "../deviceAccess/deviceScreenRules";
import { selfApproveBusinessDevice, selfApproveDevice } from "../deviceAccess/selfApproval";
import { serverTroubleText } from "../session/serverTrouble";
import type { SignupForm, SignupPerson } from "./signupRules";

const done = { ok: true, value: undefined } as const;

const offlineText = "Sin conexión con la nube. Intenta de nuevo.";

/** Creates an account and the business that belongs to it. Every step can be repeated after a later one failed. */
export class SignupService {
  constructor(private readonly client: BackendClient = backendClient) {}

  async createSignupAccount({ email, password }: SignupForm): Promise<Answer> {
    const address = normalizeEmail(email);
    const { data, error } = await this.client.auth.signUp({ email: address, password });
    if (error) {
      const trouble = serverTroubleText(error, offlineText);
      return failed(trouble ?? "No se pudo crear la cuenta. Revisa el correo y la contraseña.");
    }
    const isTaken = data.user?.identities?.length === 0;
    return isTaken ? failed("Este correo ya tiene una cuenta. Inicia sesión.") : done;
  }

  /** Answers the id of the account that the code confirmed. */
  async verifySignupCode(email: string, code: string): Promise<Answer<string>> {
    const token = code.trim();
    if (!/^\d{6}$/.test(token)) return failed("Escribe los 6 dígitos del código.");
    const address = normalizeEmail(email);
    const { data, error } = await this.client.auth.verifyOtp({
      email: address,
      token,
      type: "signup",
    });
    if (data.user) return { ok: true, value: data.user.id };
    const trouble = error && serverTroubleText(error, offlineText);
    return failed(trouble ?? "El código es incorrecto o venció. Pide otro.");
  }

  /**
   * Sets the password that was typed here. The code brings none with it: it can't tell whether its owner or a stranger
   * chose one.
   */
  async setPassword(password: string): Promise<Answer> {
    const data = { password_pending: false };
    const { error } = await this.client.auth.updateUser({ password, data });
    // A hosted backend has kept it since the sign-up.
    if (!error || error.code === "same_password") return done;
    return failed(serverTroubleText(error, offlineText) ?? error.message);
  }

  async resendSignupCode(email: string): Promise<Answer> {
    const address = normalizeEmail(email);
    const { error } = await this.client.auth.resend({ email: address, type: "signup" });
    return error ? refusal(error, "No se pudo reenviar el código. Espera un minuto.") : done;
  }

  /** Creates the business of the signed-in account. Asked again, the backend names the one that exists. */
  async registerBusiness(
    person: SignupPerson,
    userId: string,
    consents: ConsentSelection,
    isPhone: boolean,
  ): Promise<Answer> {
    const phone = normalizeMobile(person.phone);
    if (!phone) return failed("Celular inválido.");
    try {
      const tenantId = await this.registerBusinessInCloud({ ...person, phone });
      await this.trustDeviceAfterSignup();
      if (!isPhone) await this.activateSignupDevice(tenantId);
    } catch (cause) {
      return refusal(cause as Error, "");
    }
    const items = buildConsentItems(consentItems, consents);
    const place = { source: "registro", page: "/registro", locale: "es-PE" };
    const record = { subjectKind: "account", subjectId: userId, items, ...place } as const;
    await recordLegalConsents(record, this.client).catch(() => {});
    return done;
  }

  private async registerBusinessInCloud(person: SignupPerson): Promise<TenantId> {
    const { data, error } = await this.client.rpc("register_trial_business", {
      p_first_name: person.firstName,
      p_last_name: person.lastName,
      p_phone: person.phone,
      p_company: person.company,
      p_business_type: person.businessType,
    });
    if (error) throw new Error(error.message);
    const tenantId: unknown = data?.tenantId;
    if (typeof tenantId === "string") return tenantId;
    throw new Error("La nube no confirmo el registro del negocio");
  }

  private async trustDeviceAfterSignup(): Promise<void> {
    const { error } = await this.client.rpc("trust_device_after_signup");
    if (error) throw new Error(error.message);
  }

  /** The device becomes the first cash register. One that already works elsewhere keeps doing so. */
  private async activateSignupDevice(tenantId: TenantId): Promise<void> {
    const name = defaultDeviceName(collectDeviceInfo());
    const state = readDeviceState();
    const isOtherTill = state?.status === "APPROVED" && state.tenantId !== tenantId;
    const activated = await (isOtherTill
      ? selfApproveBusinessDevice(tenantId, tenantId, name, this.client)
      : selfApproveDevice(tenantId, name, false, this.client));
    if (!activated.ok) console.warn("[registro] la caja no se activo:", activated.error);
  }
}

export const signupService = new SignupService();

function refusal(error: { readonly message: string } | null, otherwise: string) {
  if (error && isNetworkFailure(error.message)) return failed(offlineText);
  return failed(otherwise || error?.message || "No se pudo registrar el negocio.");
}
