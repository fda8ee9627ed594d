import type { Mail } from "../mail/mailer";

/** For somebody who has an account already: nothing is his before he says yes. */
export const invitationMail = (
  to: string,
  businessName: string,
  sender: string,
  site: string,
): Mail => ({
  to,
  subject: `Te invitaron a administrar ${plainName(businessName)} en Zelto`,
  text: [
    `Te invita ${sender}.`,
    `Ya tienes una cuenta en Zelto: entra como siempre, con ${to}. La invitación te espera ahí, para que la aceptes o la rechaces:`,
    site,
    "Si no conoces a quien te invita, ignora este correo.",
  ].join("\n\n"),
});

/** For a manager who was let in before. */
export const accessMail = (to: string, businessName: string, site: string): Mail => ({
  to,
  subject: `Tu acceso a ${plainName(businessName)} en Zelto`,
  text: [
    `Puedes entrar desde cualquier equipo con tu correo (${to}) y tu contraseña:`,
    site,
    "Si no la recuerdas, pulsa ahí «¿Olvidaste tu contraseña?» y elige una nueva.",
  ].join("\n\n"),
});

/** Anybody can call his business what he likes: in an e-mail of ours it must be neither a link nor a letter. */
export const plainName = (name: string): string =>
  name
    .replace(/[^\p{L}\p{N} &'.,()-]+/gu, " ")
    .replace(/\.(?=\p{L}{2})/gu, ". ")
    .replace(/ +/g, " ")
    .trim()
    .slice(0, 60) || "un negocio";
