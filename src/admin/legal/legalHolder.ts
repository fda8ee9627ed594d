/** Who offers the service. The documents name him, so an installation must set all of it before it is public. */
export const legalHolder = {
  name: import.meta.env.VITE_LEGAL_NAME || "(titular por indicar)",
  ruc: import.meta.env.VITE_LEGAL_RUC || "(RUC por indicar)",
  address: import.meta.env.VITE_LEGAL_ADDRESS || "(domicilio por indicar)",
  brand: import.meta.env.VITE_LEGAL_BRAND || "Zelto",
  /** The host of the public website, such as "www.zelto.example". */
  site: import.meta.env.VITE_LEGAL_SITE || "(sitio web por indicar)",
  contactEmail: import.meta.env.VITE_LEGAL_CONTACT_EMAIL || "(correo de contacto por indicar)",
  privacyEmail: import.meta.env.VITE_LEGAL_PRIVACY_EMAIL || "(correo de privacidad por indicar)",
  complaintsEmail:
    import.meta.env.VITE_LEGAL_COMPLAINTS_EMAIL || "(correo de reclamos por indicar)",
} as const;
