import { isManagerRole } from "#admin/staff/roleRules";
import { chainRootId } from "#admin/stores/storeScopeRules";
import { letsStaffIn } from "#app/host/nativeHost";
import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { listBusinessKeys } from "#core/device/businessKeys";
import { readBusinessDeviceState } from "#core/device/deviceState";
import { checkAccessCredentials } from "../deviceAccess/accessRequests";
import type { TenantInvite } from "../invites/tenantInvites";
import type { AdminSignIn } from "../remoteAdmin/adminSignIn";
import { cashierAppText } from "./cashierAppText";
import {
  notHereYetText,
  type SignInService,
  signInService,
  wrongCredentialsText,
} from "./signInService";

/** How a login at the gate ended, for the form that sent it. */
export type GateOutcome =
  /** The person is in, or another screen of the gate goes on with him. */
  | { readonly kind: "ENTERED" }
  | { readonly kind: "CODE_REQUIRED" }
  /** He answers first, and signs in again. */
  | { readonly kind: "INVITED" }
  /** The person is known, the device isn't: ask an administrator to let it in. */
  | { readonly kind: "REQUEST_ACCESS"; readonly businessId?: TenantId }
  | { readonly kind: "ERROR"; readonly error: string };

/** What the gate does with somebody who has proved who he is. */
export interface GateHandlers {
  readonly enterAsAdmin: (email: string, password: string) => Promise<AdminSignIn>;
  readonly exitRemoteAdmin: () => void;
  readonly selectBusiness: (businessId: TenantId) => Promise<void>;
  readonly onUser: (user: User) => Promise<void>;
  readonly onInvites: (invites: readonly TenantInvite[]) => void;
  /**
   * Lets an account without a business create one; answers false when it is signed in no more. Null where no business
   * can be created.
   */
  readonly onNoBusiness: (() => Promise<boolean>) | null;
}

interface GateServices {
  readonly signIn: Pick<
    SignInService,
    "loginWithPassword" | "loginFailureText" | "clearLoginLockout"
  >;
  readonly checkCredentials: typeof checkAccessCredentials;
  /** Whether somebody of the staff can work here. */
  readonly takesStaff: () => boolean;
  readonly db: LocalDatabase;
}

const entered: GateOutcome = { kind: "ENTERED" };
const refused = (error: string): GateOutcome => ({ kind: "ERROR", error });

const notHereYet = refused(notHereYetText);

/** Decides what e-mail and password open on this device. */
export class GateLogin {
  constructor(
    private readonly handlers: GateHandlers,
    private readonly services: GateServices = {
      signIn: signInService,
      checkCredentials: checkAccessCredentials,
      takesStaff: () => letsStaffIn(true),
      db: localDb,
    },
  ) {}

  /** On a device that works for a business, everybody of that business signs in. */
  async onApprovedDevice(
    email: string,
    password: string,
    deviceTenantId: TenantId | null,
  ): Promise<GateOutcome> {
    const { signIn, takesStaff } = this.services;
    const login = await signIn.loginWithPassword(email, password, deviceTenantId);
    if (login.ok) {
      if (!isManagerRole(login.value.role)) this.handlers.exitRemoteAdmin();
      await this.handlers.onUser(login.value);
      return entered;
    }
    if (!login.isOtherBusiness) return refused(login.error);

    const attempt = await this.handlers.enterAsAdmin(email, password);
    // Offline it is mostly a cashier who mistyped his address: the connection alone would be no answer for him.
    if (attempt.kind === "UNANSWERED") return refused(`${login.error} ${attempt.error}`);
    if (attempt.kind !== "BAD_CREDENTIALS") {
      if (attempt.kind === "ENTERED") await signIn.clearLoginLockout(email);
      return this.settle(attempt);
    }
    const elsewhere =
      takesStaff() && (await this.checkOtherBusiness(email, password, deviceTenantId));
    if (!elsewhere) return refused(await signIn.loginFailureText(email));
    this.handlers.exitRemoteAdmin();
    return elsewhere;
  }

  /** On any other device managers enter their business from afar. Where staff can work, the rest asks for access. */
  async onOtherDevice(email: string, password: string): Promise<GateOutcome> {
    const attempt = await this.handlers.enterAsAdmin(email, password);
    if (attempt.kind !== "BAD_CREDENTIALS") return this.settle(attempt);
    if (this.services.takesStaff()) return { kind: "REQUEST_ACCESS" };
    // An owner who mistyped his password has no use for the cashiers' application.
    const answer = await this.services.checkCredentials({ email, password });
    if (answer.ok) return refused(cashierAppText);
    return refused(answer.badCredentials ? wrongCredentialsText : answer.error);
  }

  /** "Entrar como administrador" on a device that has asked for access already. */
  async onPendingDevice(email: string, password: string): Promise<GateOutcome> {
    const outcome = await this.onOtherDevice(email, password);
    return outcome.kind === "REQUEST_ACCESS" ? refused(wrongCredentialsText) : outcome;
  }

  /** What follows from a manager's attempt. */
  async settle(attempt: AdminSignIn): Promise<GateOutcome> {
    switch (attempt.kind) {
      case "ENTERED":
        await this.handlers.onUser(attempt.user);
        return entered;
      case "CODE_REQUIRED":
        return { kind: "CODE_REQUIRED" };
      case "INVITED":
        this.handlers.onInvites(attempt.invites);
        return { kind: "INVITED" };
      case "NO_BUSINESS":
        if (await this.handlers.onNoBusiness?.()) return entered;
        this.handlers.exitRemoteAdmin();
        return refused(attempt.error);
      default:
        return refused(attempt.error);
    }
  }

  /** Somebody of another business, or so new here that his record is still on its way; null when nobody knows him. */
  private async checkOtherBusiness(
    email: string,
    password: string,
    deviceTenantId: TenantId | null,
  ): Promise<GateOutcome | null> {
    const { checkCredentials, db } = this.services;
    const answer = await checkCredentials({ email, password });
    if (!answer.ok) return answer.badCredentials ? null : refused(answer.error);

    const { businessId, tenantId } = answer.value;
    const stores = await db.tenants.toArray();
    // Before its first download the device doesn't know yet to which business its store belongs.
    const isOwnStore = deviceTenantId === tenantId;
    if (isOwnStore || chainRootId(deviceTenantId ?? "", stores) === businessId) return notHereYet;
    const isApprovedThere =
      listBusinessKeys().includes(businessId) &&
      readBusinessDeviceState(businessId)?.status === "APPROVED";
    if (!isApprovedThere) return { kind: "REQUEST_ACCESS", businessId };
    await this.handlers.selectBusiness(businessId);
    return notHereYet;
  }
}
