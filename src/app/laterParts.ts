import { LazyPart } from "./widgets/lazyPart";

// What the sign-in form doesn't show. It comes right after it.

export const business = new LazyPart(async () => (await import("./Business")).Business);

export const gatePages = {
  deviceStatus: new LazyPart(
    async () => (await import("#access/deviceAccess/DeviceStatusScreen")).DeviceStatusScreen,
  ),
  accessConfirmation: new LazyPart(
    async () => (await import("#access/deviceAccess/AccessConfirmation")).AccessConfirmation,
  ),
  invites: new LazyPart(
    async () => (await import("#access/invites/TenantInviteDialog")).TenantInviteDialog,
  ),
  businessChoice: new LazyPart(
    async () => (await import("#access/remoteAdmin/BusinessChoiceDialog")).BusinessChoiceDialog,
  ),
  signup: new LazyPart(async () => (await import("#access/signUp/SignupScreen")).SignupScreen),
  completeBusiness: new LazyPart(
    async () => (await import("#access/signUp/CompleteBusinessScreen")).CompleteBusinessScreen,
  ),
  passwordSet: new LazyPart(
    async () => (await import("#access/passwords/PasswordSetScreen")).PasswordSetScreen,
  ),
};

/** The ways in, in the order in which somebody may need them. */
export const gatePreloads = (): (() => Promise<unknown>)[] => [
  () => import("#access/remoteAdmin/remoteAdminService"),
  ...Object.values(gatePages).map((page) => () => page.preload()),
];
