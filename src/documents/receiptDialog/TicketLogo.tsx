import styles from "./TicketLogo.module.css";

/** The business's logo as a ticket shows it: small and without colour. */
export const TicketLogo = ({ src }: { src: string }) => (
  <img src={src} alt="Logo del negocio" className={styles.logo} />
);
