import { FileDown } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { useProductTemplate } from "../quickEntry/template/useProductTemplate";

/** For whoever has no list yet. */
export function TemplateNotice() {
  const downloadTemplate = useProductTemplate();
  return (
    <Notice
      action={
        <ActionButton
          label="Descargar plantilla Excel"
          icon={FileDown}
          variant="secondary"
          size="sm"
          onClick={downloadTemplate}
        />
      }
    >
      <strong>¿Tienes tus productos en Excel o una hoja de calculo?</strong> Descarga la plantilla
      de Excel (100 filas vacías con las columnas ya ordenadas), llénala y súbela aquí. También
      puedes subir tu propio archivo CSV o TXT.
    </Notice>
  );
}
