/*
 * Builds the Spanish mails of sign-in as plain `Mail` values and sends nothing itself.
 * `SignInService` gets a code or link first and passes the result to the mailer.
 */
import type { Mail } from "../mail/mailer";
import { type CodeKind, type LinkKind, minutesValid } from "./signInCodes";

/**
 * The key type leaves out link kinds, so a new kind of code doesn't compile until it has a
 * sentence here.
 */
const codePurposes: Record<Exclude<CodeKind, LinkKind>, string> = {
  signup: "Escribe este código para crear tu negocio en Zelto:",
  email: "Escribe este código para entrar a tu negocio desde un equipo nuevo:",
  email_change: "Escribe este código para entrar a Zelto con este correo desde ahora:",
};

export const codeMail = (kind: Exclude<CodeKind, LinkKind>, to: string, code: string): Mail => ({
  to,
  subject: `${code} es tu código de Zelto`,
  text: [
    codePurposes[kind],
    code,
    `Vale ${minutesValid[kind]} minutos. Si no lo pediste, ignora este correo y no se lo des a nadie.`,
  ].join("\n\n"),
});

/** To whoever signs up with an address that has an account. */
export const knownAddressMail = (to: string): Mail => ({
  to,
  subject: "Ya tienes una cuenta de Zelto",
  text: [
    "Alguien quiso crear un negocio en Zelto con este correo, que ya tiene una cuenta.",
    "Si fuiste tú, inicia sesión con tu contraseña. Si la olvidaste, pide otra en esa misma pantalla.",
    "Si no fuiste tú, ignora este correo.",
  ].join("\n\n"),
});

/**
 * The periods are written out in words and must be kept in step with `minutesValid` by hand: 60
 * minutes is one hour, 7 * 24 * 60 = 10,080 minutes is seven days.
 */
const linkTexts: Record<LinkKind, { subject: string; text: string }> = {
  recovery: {
    subject: "Cambia tu contraseña de Zelto",
    text: "Abre este enlace para elegir una contraseña nueva. Vale una hora y una sola vez:",
  },
  invite: {
    subject: "Te invitaron a administrar un negocio en Zelto",
    text: "Abre este enlace para crear tu contraseña. Vale siete días y una sola vez:",
  },
};

export const linkMail = (kind: LinkKind, to: string, link: string): Mail => ({
  to,
  subject: linkTexts[kind].subject,
  text: [linkTexts[kind].text, link, "Si no lo esperabas, ignora este correo."].join("\n\n"),
});
