import { useState } from "react";
import { CheckboxField, SwitchField } from "#app/widgets/CheckboxField";
import { ChipField, ChipsField } from "#app/widgets/ChipField";
import { FieldGrid } from "#app/widgets/Field";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { SectionCard } from "#app/widgets/SectionCard";
import { SelectField } from "#app/widgets/SelectField";
import { TextareaField } from "#app/widgets/TextareaField";
import { MoneyField, NumberField, PasswordField, TextField } from "#app/widgets/TextField";
import { WizardSteps } from "#app/widgets/Wizard";
import styles from "./muestrario.module.css";

const documentKinds = [
  { value: "boleta", label: "Boleta" },
  { value: "factura", label: "Factura" },
  { value: "nota", label: "Nota de venta" },
] as const;

const accessories = [
  { value: "charger", label: "Cargador" },
  { value: "case", label: "Funda" },
  { value: "chip", label: "Chip" },
] as const;
type Accessory = (typeof accessories)[number]["value"];

export function Fields() {
  const [left, setLeft] = useState<readonly Accessory[]>(["case"]);
  const [text, setText] = useState("Rosa Quispe");
  const [email, setEmail] = useState("rosa@sanmartin");
  const [password, setPassword] = useState("secreto12");
  const [price, setPrice] = useState("1.90");
  const [dollars, setDollars] = useState("12.00");
  const [weight, setWeight] = useState("0.450");
  const [notes, setNotes] = useState("");
  const [kind, setKind] = useState<(typeof documentKinds)[number]["value"]>("boleta");
  const [isPrinting, setIsPrinting] = useState(true);
  const [isAccepted, setIsAccepted] = useState(false);

  return (
    <SectionCard title="Campos">
      <div className={styles.stack}>
        <FieldGrid>
          <TextField label="Nombre" value={text} onChange={setText} />
          <TextField
            label="Correo"
            type="email"
            value={email}
            onChange={setEmail}
            error={email.includes(".") ? null : "Al correo le falta el final, como en “.pe”."}
          />
          <PasswordField label="Contraseña" value={password} onChange={setPassword} />
          <MoneyField label="Precio de venta" value={price} onChange={setPrice} />
          <MoneyField
            label="Recibido en dólares"
            currency="US$"
            value={dollars}
            onChange={setDollars}
          />
          <NumberField
            label="Peso"
            unit="kg"
            value={weight}
            onChange={setWeight}
            hint="Con tres decimales."
          />
          <SelectField label="Documento" options={documentKinds} value={kind} onChange={setKind} />
          <SelectField
            label="Categoría"
            options={documentKinds}
            value=""
            placeholder="Elija una"
            onChange={() => {}}
          />
          <TextField label="Serie" value="B001" onChange={() => {}} disabled />
        </FieldGrid>
        <TextareaField
          label="Observaciones"
          isOptional
          value={notes}
          onChange={setNotes}
          placeholder="Lo que deba saber quien entrega"
        />
        <MobileSegmented
          label="Documento de la venta"
          options={documentKinds}
          value={kind}
          onChange={setKind}
        />
        <FieldGrid>
          <SwitchField
            label="Imprimir al cobrar"
            hint="Sale el ticket sin preguntar."
            checked={isPrinting}
            onChange={setIsPrinting}
          />
          <SwitchField label="Modo quiosco" checked={false} onChange={() => {}} disabled />
          <CheckboxField
            label="Acepto los términos y la política de privacidad"
            checked={isAccepted}
            onChange={setIsAccepted}
            error={isAccepted ? null : "Hace falta para crear su negocio."}
          />
        </FieldGrid>
        <ChipField label="Comprobante" options={documentKinds} value={kind} onChange={setKind} />
        <ChipsField
          label="Accesorios que deja"
          options={accessories}
          values={left}
          onChange={setLeft}
        />
        <WizardSteps label="Pasos" steps={["Cliente", "Equipo", "Falla"]} current={1} />
      </div>
    </SectionCard>
  );
}
