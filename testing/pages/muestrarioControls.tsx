import {
  ArrowRight,
  Banknote,
  Bell,
  MessageCircle,
  Plus,
  Receipt,
  ScanBarcode,
  Trash2,
  Users,
} from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionLink } from "#app/widgets/ActionLink";
import { Avatar } from "#app/widgets/Avatar";
import { BrandLogo } from "#app/widgets/BrandLogo";
import { CountBadge } from "#app/widgets/CountBadge";
import { FilterChip } from "#app/widgets/FilterChip";
import { IconButton } from "#app/widgets/IconButton";
import { Keypad, KeypadKey } from "#app/widgets/Keypad";
import { KpiCard } from "#app/widgets/KpiCard";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { TabBar } from "#app/widgets/TabBar";
import styles from "./muestrario.module.css";

const categories = ["Todos", "Panes", "Pan Dulce", "Bocaditos", "Pastelería", "Bebidas"];
const sections = [
  { id: "sales", label: "Ventas", icon: Receipt, count: 48 },
  { id: "people", label: "Personal", icon: Users },
];
const digits = ["1", "2", "3", "4", "5", "6", "7", "8", "9"];

export function Controls() {
  const [category, setCategory] = useState("Todos");
  const [section, setSection] = useState("sales");
  return (
    <>
      <SectionCard title="Botones" subtitle="Una sola acción principal por pantalla">
        <div className={styles.stack}>
          <div className={styles.row}>
            <ActionButton label="Pagos" icon={ArrowRight} size="lg" />
            <ActionButton label="Guardar producto" />
            <ActionButton label="Cancelar" variant="secondary" />
            <ActionButton label="Anular venta" variant="danger" icon={Trash2} />
            <ActionButton label="Nuevo" icon={Plus} size="sm" />
            <ActionButton label="Detalle" variant="secondary" size="sm" />
            <ActionLink label="WhatsApp" icon={MessageCircle} href="https://wa.me/51999888777" />
            <ActionButton label="Con movimiento" icon={Plus} variant="secondary" animated />
          </div>
          <div className={styles.row}>
            <ActionButton label="Cobrar" disabled />
            <ActionButton label="Cancelar" variant="secondary" disabled />
            <span className={styles.counted}>
              <IconButton icon={Bell} label="Notificaciones" />
              <CountBadge count={12} />
            </span>
            <IconButton icon={ScanBarcode} label="Escanear código" framed />
            <IconButton icon={Trash2} label="Vaciar" disabled />
            <Avatar name="Rosa Quispe" />
            <BrandLogo showText />
          </div>
        </div>
      </SectionCard>

      <SectionCard title="Filtros y estados">
        <div className={styles.stack}>
          <div className={styles.row}>
            {categories.map((name) => (
              <FilterChip
                key={name}
                label={name}
                isActive={name === category}
                onClick={() => setCategory(name)}
              />
            ))}
          </div>
          <TabBar tabs={sections} activeTab={section} onTabChange={setSection} />
          <div className={styles.row}>
            <StatusBadge variant="success">Turno Abierto</StatusBadge>
            <StatusBadge variant="warning">Vence en 2 días</StatusBadge>
            <StatusBadge variant="danger">Rechazado</StatusBadge>
            <StatusBadge variant="info">Enviando</StatusBadge>
            <StatusBadge>Interno</StatusBadge>
            <StatusBadge variant="brand">Nuevo</StatusBadge>
            <StatusBadge variant="success" dot={false}>
              184
            </StatusBadge>
          </div>
        </div>
      </SectionCard>

      <div className={styles.columns}>
        <KpiCard label="Ventas de hoy" value="S/ 1,842.30" icon={Banknote} detail="48 ventas" />
        <KpiCard
          label="Caja"
          value="S/ 320.00"
          icon={Receipt}
          variant="success"
          onClick={() => {}}
        />
        <KpiCard label="Por aprobar" value="3" icon={Users} variant="warning" pulse />
      </div>

      <div className={styles.columns}>
        <SectionCard title="Teclado del mostrador">
          <ExampleKeypad surface="paper" functions={["Cant.", "Desc.", "Precio"]} corner="+/-" />
        </SectionCard>
        <SectionCard title="Teclado del cobro">
          <div className={styles.ground}>
            <ExampleKeypad surface="ground" functions={["+10", "+20", "+50"]} corner="Exacto" />
          </div>
        </SectionCard>
      </div>
    </>
  );
}

interface ExampleKeypadProps {
  surface: "paper" | "ground";
  functions: readonly string[];
  corner: string;
}

function ExampleKeypad({ surface, functions, corner }: ExampleKeypadProps) {
  const [typed, setTyped] = useState("");
  const press = (text: string) => setTyped((current) => current + text);
  return (
    <div className={styles.stack}>
      <output aria-label={`Tecleado en ${surface}`}>{typed || "0"}</output>
      <div className={styles.keypad}>
        <Keypad label={`Teclado ${corner}`} surface={surface}>
          {functions.map((name, row) => [
            ...digits.slice(row * 3, row * 3 + 3).map((digit) => (
              <KeypadKey key={digit} onPress={() => press(digit)}>
                {digit}
              </KeypadKey>
            )),
            <KeypadKey key={name} isFunction isActive={name === "Cant."} onPress={() => {}}>
              {name}
            </KeypadKey>,
          ])}
          <KeypadKey isFunction={corner === "Exacto"} onPress={() => {}}>
            {corner}
          </KeypadKey>
          <KeypadKey onPress={() => press("0")}>0</KeypadKey>
          <KeypadKey onPress={() => press(".")}>.</KeypadKey>
          <KeypadKey label="Borrar" onPress={() => setTyped((current) => current.slice(0, -1))}>
            ⌫
          </KeypadKey>
        </Keypad>
      </div>
    </div>
  );
}
