import type { BusinessType } from "#core/db/records/tenant";
import { isEmail } from "#core/emailRules";
import { normalizeMobile } from "#core/mobileRules";

/** What somebody tells of himself and his business to create it. */
export interface SignupPerson {
  readonly firstName: string;
  readonly lastName: string;
  readonly phone: string;
  readonly company: string;
  readonly businessType: BusinessType;
}

export interface SignupForm extends SignupPerson {
  readonly email: string;
  readonly password: string;
}

export const signupDefaults: SignupForm = {
  firstName: "",
  lastName: "",
  email: "",
  phone: "",
  password: "",
  company: "",
  businessType: "BODEGA",
};

export const minPasswordLength = 8;

/** By field: what is wrong with it. */
export type SignupErrors = Readonly<Partial<Record<keyof SignupForm, string>>>;

export const validateSignupPerson = (form: SignupPerson): SignupErrors => ({
  ...(form.firstName.trim().length < 2 && { firstName: "Escribe tu nombre." }),
  ...(form.lastName.trim().length < 2 && { lastName: "Escribe tu apellido." }),
  ...(!normalizeMobile(form.phone) && { phone: "Celular de 9 dígitos que empiece en 9." }),
});

export const validateSignup = (form: SignupForm): SignupErrors => ({
  ...validateSignupPerson(form),
  ...(!isEmail(form.email) && { email: "Escribe un correo válido." }),
  ...(form.password.length < minPasswordLength && {
    password: `Mínimo ${minPasswordLength} caracteres.`,
  }),
});

export const hasErrors = (errors: SignupErrors): boolean => Object.keys(errors).length > 0;
