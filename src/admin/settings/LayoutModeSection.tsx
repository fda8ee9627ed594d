/*
 * Lets the user switch between two looks of the main board. The current mode comes from
 * useLayoutMode, and a pick reaches setLayoutMode only after ConfirmedChoice has asked its
 * question, at the level that needs no password.
 */
import { type LayoutMode, setLayoutMode, useLayoutMode } from "#app/widgets/layoutMode";
import { SectionCard } from "#app/widgets/SectionCard";
import { ConfirmedChoice, type ConfirmedOption } from "./ConfirmedChoice";

/** The home that computers like this one show. */
export const LayoutModeSection = () => (
  <SectionCard
    title="Diseño y Apariencia de la Plataforma"
    subtitle="Personaliza la estructura del tablero principal"
  >
    <ConfirmedChoice
      label="Estilo de Tablero Principal"
      level="CONFIRM"
      options={layoutModeOptions}
      value={useLayoutMode()}
      onChoose={setLayoutMode}
    />
  </SectionCard>
);

/**
 * Puts the label into the question as well, so the dialog names exactly what was picked: "Diseño
 * Clásico (Cuadrícula)" is repeated word for word in its summary.
 */
const option = (value: LayoutMode, label: string, detail: string): ConfirmedOption<LayoutMode> => ({
  value,
  label,
  detail,
  question: {
    title: "Cambiar el estilo del tablero",
    summary: `El tablero de este equipo pasará a "${label}". Solo cambia cómo se ve; los datos y permisos siguen igual.`,
    confirmLabel: "Sí, cambiar el estilo",
  },
});

/**
 * Calls option while the module loads, so it has to stay below that constant.
 */
const layoutModeOptions = [
  option(
    "nubrel",
    "Diseño NUBREL (Híbrido)",
    "Barra lateral fija, cabecera global y módulos agrupados por áreas de negocio.",
  ),
  option(
    "classic",
    "Diseño Clásico (Cuadrícula)",
    "Todas las aplicaciones en una cuadrícula, con una barra lateral de apoyo.",
  ),
];
