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

/** Kept until the application restarts: somebody who fills his shelves opens sheet after sheet. */
const loads = new Map<string, Promise<VerifiedPackCodes>>();

function loadVerifiedPackCodes(packs: string): Promise<VerifiedPackCodes> {
  const load =
    loads.get(packs) ??
    readPacks(packs ? packs.split(",") : []).catch((cause: unknown) => {
      loads.delete(packs); // the next sheet tries again
      throw cause;
    });
  loads.set(packs, load);
  return load;
}

async function readPacks(packs: readonly string[]): Promise<VerifiedPackCodes> {
  const { catalogPack } = serviceRegistry;
  const lists = await Promise.all(
    packs.map((pack) => catalogPack.listFields(pack, suggestionFields)),
  );
  return verifiedPackCodes(lists.flat());
}

const pictures = new Map<string, Promise<string | null>>();

/** Read once, for the card that shows it and for the product that takes it over. Null when there is none to be had. */
export function readPackPicture(id: string): Promise<string | null> {
  const reading = pictures.get(id) ?? serviceRegistry.catalogPack.readImage(id).catch(() => null);
  pictures.set(id, reading);
  return reading;
}
