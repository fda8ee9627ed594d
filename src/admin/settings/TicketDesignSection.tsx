/*
 * Edits how the printed ticket looks: paper width, slogan under the header and closing message. It
 * holds no state; the fields show the form's values and report edits through change, so saving is
 * left to whoever owns the form.
 */
import { ChoiceField } from "#app/widgets/ChoiceField";
import { SectionCard } from "#app/widgets/SectionCard";
import { TextareaField } from "#app/widgets/TextareaField";
import { TextField } from "#app/widgets/TextField";
import styles from "./BusinessSettingsScreen.module.css";
import type { BusinessSettingsForm } from "./useBusinessSettingsForm";

export const TicketDesignSection = ({
  form: { values, change },
}: {
  /**
   * Each field sends change an object with just its own key, such as { paperWidth: "58mm" }, and
   * says nothing about the other fields.
   */
  form: BusinessSettingsForm;
}) => (
  <SectionCard title="Impresora Térmica & Diseño del Comprobante">
    <div className={styles.fields}>
      <ChoiceField
        label="Ancho de Papel de tu Impresora Térmica:"
        options={paperOptions}
        value={values.paperWidth}
        onChange={(paperWidth) => change({ paperWidth })}
        layout="columns"
      />
      <TextField
        label="Eslogan o Subtítulo del Ticket (Cabecera)"
        placeholder="ej: Calidad y garantía para tu hogar y negocio"
        value={values.ticketSlogan}
        onChange={(ticketSlogan) => change({ ticketSlogan })}
      />
      <TextareaField
        label="Mensaje de Agradecimiento (Pie del Ticket)"
        placeholder="ej: ¡Gracias por su compra! Vuelva pronto. Conserve su comprobante para cualquier cambio."
        rows={2}
        style={{ resize: "none" }}
        value={values.ticketFooter}
        onChange={(ticketFooter) => change({ ticketFooter })}
      />
    </div>
  </SectionCard>
);

/**
 * The const assertion keeps the values as the literals "80mm" and "58mm". Without it they would
 * widen to string, and the choice would no longer be typed as one of these two widths.
 */
const paperOptions = [
  {
    value: "80mm",
    label: "80 mm (Estándar)",
    detail: "Formato amplio ideal para impresoras de mostrador EPSON, Bixolon, Xprinter.",
  },
  {
    value: "58mm",
    label: "58 mm (Compacto)",
    detail: "Formato angosto para impresoras térmicas compactas portátiles o POS móvil.",
  },
] as const;
