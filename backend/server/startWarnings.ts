import { hasMails, isLoopback, type Settings } from "./settings";

const legalSettings = [
  "VITE_LEGAL_NAME",
  "VITE_LEGAL_RUC",
  "VITE_LEGAL_ADDRESS",
  "VITE_LEGAL_SITE",
  "VITE_LEGAL_CONTACT_EMAIL",
  "VITE_LEGAL_PRIVACY_EMAIL",
  "VITE_LEGAL_COMPLAINTS_EMAIL",
];

/** What keeps people from working with a server that starts. `address` is where it says that it is. */
export function startWarnings(
  settings: Settings,
  address: string,
  environment: NodeJS.ProcessEnv,
): string[] {
  const warnings: string[] = [];
  const { protocol, hostname } = new URL(address);
  const isOnlyHere = isLoopback(hostname);
  if (isOnlyHere && !isLoopback(settings.host)) {
    warnings.push(`Esa dirección se abre solo en esta computadora. Para que entren otros equipos, ponga delante un proxy
con HTTPS, y su dirección en SITE_URL. El README trae un ejemplo.`);
  }
  if (!isOnlyHere && protocol === "http:") {
    warnings.push(`${address} no cifra lo que se le envía: desde otro equipo nadie puede entrar, ni instalar una caja.
Ponga delante un proxy con HTTPS, y su dirección en SITE_URL. El README trae un ejemplo.`);
  }
  if (!hasMails(settings)) {
    warnings.push(`Falta SMTP_URL: los correos no se envían ni se muestran en ninguna parte.
Las tiendas siguen trabajando, pero nadie puede crear un negocio, invitar a un administrador, recuperar su
contraseña, aprobar un equipo nuevo ni cambiar la facturación. Vea .env.example.`);
  }
  const missing = legalSettings.filter((name) => !environment[name]?.trim());
  if (missing.length > 0 && !settings.isDevelopment) {
    warnings.push(`Sin ${missing.join(", ")}
los términos que se aceptan al crear un negocio no dicen quién presta el servicio. Vea .env.example.`);
  }
  return warnings;
}
