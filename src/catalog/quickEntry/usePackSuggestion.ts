import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import type { BusinessType } from "#core/db/records/tenant";
import {
  catalogPacksForBusiness,
  findPackSuggestion,
  type PackSuggestion,
  suggestionFields,
  type VerifiedPackCodes,
  verifiedPackCodes,
} from "./packSuggestionRules";
import { readOnce } from "./readOnce";

/** The article of the base catalogue that carries the typed code. Without connection there is none. */
export function usePackSuggestion(
  type: BusinessType | undefined,
  typedCode: string,
): PackSuggestion | undefined {
  const packs = catalogPacksForBusiness(type).join(",");
  const [verified, setVerified] = useState<VerifiedPackCodes | null>(null);

  useEffect(() => {
    let isOver = false;
    loadVerifiedPackCodes(packs)
      .catch(() => null)
      .then((codes) => {
        if (!isOver) setVerified(codes);
      });
    return () => {
      isOver = true;
    };
  }, [packs]);

  return verified ? findPackSuggestion(verified, typedCode) : undefined;
}

/** Somebody who fills his shelves opens sheet after sheet. */
const loadVerifiedPackCodes = readOnce(async (packs): Promise<VerifiedPackCodes> => {
  const { catalogPack } = serviceRegistry;
  const ids = packs ? packs.split(",") : [];
  const lists = await Promise.all(ids.map((id) => catalogPack.listFields(id, suggestionFields)));
  return verifiedPackCodes(lists.flat());
});

const readPicture = readOnce((id) => serviceRegistry.catalogPack.readImage(id));

/** For the card that shows it and for the product that takes it over. Null when there is none to be had. */
export const readPackPicture = (id: string): Promise<string | null> =>
  readPicture(id).catch(() => null);
