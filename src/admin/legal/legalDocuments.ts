export type LegalDocumentType = "terminos" | "privacidad" | "cookies" | "encargo" | "aviso_legal";

export interface LegalDocument {
  readonly type: LegalDocumentType;
  readonly summary: string;
  readonly sections: readonly LegalSection[];
}

export interface LegalSection {
  readonly heading: string;
  readonly paragraphs: readonly string[];
  /** The first row names the columns. */
  readonly table?: readonly (readonly string[])[];
}

interface PublishedDocument {
  readonly title: string;
  /** Its page on the public website. */
  readonly path: string;
  /** What people accepted is known by it: a text that changes gets a new one. */
  readonly version: string;
  /** Of the text without the holder's data. */
  readonly sha256: string;
}

export const legalDocuments: Readonly<Record<LegalDocumentType, PublishedDocument>> = {
  terminos: {
    title: "Términos y Condiciones",
    path: "/legal/terminos",
    version: "2026-10-28",
    sha256: "bace00de320fb33e76fa4117d1eb4014b94c66387589c9a4a58c4d0a88b07047",
  },
  privacidad: {
    title: "Política de Privacidad",
    path: "/legal/privacidad",
    version: "2026-10-28",
    sha256: "fe817b6a979934ad768ffb23053bfdc7c82101de8e4e18041b588c4bf45565ac",
  },
  cookies: {
    title: "Política de Cookies",
    path: "/legal/cookies",
    version: "2026-10-30.1",
    sha256: "79a657c331edfbcd90c3875e39b6eae6ce785a592f6b95a3f09317c5ad3ac05b",
  },
  encargo: {
    title: "Acuerdo de Encargo de Tratamiento",
    path: "/legal/encargo-de-tratamiento",
    version: "2026-12-25",
    sha256: "4a02f6bab60bce340a43b671f39761d0e710f5f760a72b73ec5fff9fe4a22905",
  },
  aviso_legal: {
    title: "Aviso Legal",
    path: "/legal/aviso-legal",
    version: "2026-10-28",
    sha256: "3861bc8d022dbafec027d3ab7cfeb611da160669b1dd843f8fe211b573cf22df",
  },
};

/** The texts are long and rarely read: each is fetched when somebody opens it. */
const legalDocumentLoaders: Readonly<Record<LegalDocumentType, () => Promise<LegalDocument>>> = {
  terminos: async () => (await import("./documents/terminos")).TERMINOS,
  privacidad: async () => (await import("./documents/privacidad")).PRIVACIDAD,
  cookies: async () => (await import("./documents/cookies")).COOKIES,
  encargo: async () => (await import("./documents/encargo")).ENCARGO,
  aviso_legal: async () => (await import("./documents/avisoLegal")).AVISO_LEGAL,
};

export const loadLegalDocument = (type: LegalDocumentType): Promise<LegalDocument> =>
  legalDocumentLoaders[type]();

export const legalDocumentText = async (type: LegalDocumentType): Promise<string> =>
  flattenLegalDocument(await loadLegalDocument(type));

/** The whole document as plain text, the way it is published. */
export function flattenLegalDocument({ type, summary, sections }: LegalDocument): string {
  const { title, version } = legalDocuments[type];
  const body = sections.flatMap(({ heading, paragraphs, table }) => [
    heading,
    ...paragraphs,
    ...(table ? [table.map((row) => row.join(" | ")).join("\n")] : []),
  ]);
  return `${[title, `Versión ${version}`, summary, ...body].join("\n\n")}\n`;
}
