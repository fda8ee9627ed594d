/*
 * Shows a button that writes a product's photo to the matching items of the base catalogue, with a
 * notice for success or failure. A click finds the items by code or else by name, shrinks the
 * photo and then updates them.
 */
import { ImageUp } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { catalogPacks, findPackDuplicates } from "./catalogPackRules";
import { shrinkPackImageFromUrl } from "./packImage";

interface PublishPhotoButtonProps {
  name: string;
  barcode: string;
  /** A data URL, or the name of a stored photo. */
  photo: string;
}

/** The platform's owner puts the photo of a product into the base catalogue, for all businesses. */
export function PublishPhotoButton({ name, barcode, photo }: PublishPhotoButtonProps) {
  const [result, setResult] = useState<string | null>(null);
  const publish = useAction(async () => {
    // Removes the success message of an earlier run, which could otherwise stand beside a new
    // error.
    setResult(null);
    const { catalogPack, inventory } = serviceRegistry;
    const code = barcode.trim();
    const coded = code ? await catalogPack.findByCode(code) : undefined;
    // The name is tried both when the product has no code and when no item has that code.
    const items = coded ? [coded] : await findByName(name);
    const [first] = items;
    if (!first) {
      throw new Error(
        "Este producto no esta en el catalogo base. Agreguelo en Plataforma > Catalogo base.",
      );
    }
    const image = await shrinkPackImageFromUrl(await inventory.readPhoto(photo));
    // The updates run one after another: if one fails, the items before it keep the new photo and
    // no success is shown.
    for (const { id } of items) await catalogPack.updateItem(id, { image, imageSource: "MANUAL" });
    setResult(`Foto guardada en el catalogo base (${first.name}).`);
  });

  return (
    <>
      {publish.error && <Notice variant="danger">{publish.error}</Notice>}
      {result && <Notice variant="success">{result}</Notice>}
      <ActionButton
        label={publish.isRunning ? "Guardando..." : "Guardar foto en el catalogo base"}
        icon={ImageUp}
        variant="secondary"
        isBusy={publish.isRunning}
        onClick={() => publish.run()}
      />
    </>
  );
}

/** Names are compared without accents: that takes all of them. */
async function findByName(name: string) {
  const packs = await Promise.all(
    catalogPacks.map(({ id }) => serviceRegistry.catalogPack.listFields(id, ["id", "name"])),
  );
  // The lookup needs a barcode field, which these lists don't ask for. With null on both sides it
  // goes by name alone.
  const items = packs.flat().map((item) => ({ ...item, barcode: null }));
  return findPackDuplicates(items, { name, barcode: null });
}
