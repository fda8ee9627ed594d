import type { Sale } from "#core/db/records/sale";
import { branch, freeText, indentedXml, leaf, xmlElement } from "../xmlRules";
import {
  componentNamespaces,
  type DemoIssuer,
  demoTaxId,
  documentTypeCode,
  utcDateAndTime,
} from "./demoDocumentRules";

/** The answer with which the tax authority would accept a demonstration. */
export function buildDemoCdr(sale: Sale, { taxId, businessName }: DemoIssuer): string {
  const { date, time } = utcDateAndTime(sale);
  const number = `${sale.series}-${sale.correlative}`;
  const label = sale.documentType === "FACTURA" ? "Factura" : "Boleta de Venta";
  return indentedXml(
    xmlElement("ApplicationResponse", answerNamespaces, [
      leaf("cbc:UBLVersionID", "2.0"),
      leaf("cbc:CustomizationID", "1.0"),
      leaf("cbc:ID", `R-${number}`),
      leaf("cbc:IssueDate", date),
      leaf("cbc:IssueTime", time),
      leaf("cbc:ResponseDate", date),
      leaf("cbc:ResponseTime", time),
      branch("cac:SenderParty", [
        leaf("cbc:ID", "20131312955", { schemeID: "6" }),
        leaf(
          "cbc:RegistrationName",
          "SUNAT - Superintendencia Nacional de Aduanas y de Administración Tributaria",
        ),
      ]),
      branch("cac:ReceiverParty", [
        leaf("cbc:ID", taxId || demoTaxId, { schemeID: "6" }),
        freeText("cbc:RegistrationName", businessName || "EMPRESA"),
      ]),
      branch("cac:DocumentResponse", [
        branch("cac:Response", [
          leaf("cbc:ReferenceID", number),
          leaf("cbc:ResponseCode", "0"),
          leaf("cbc:Description", `La ${label} numero ${number} ha sido aceptada por SUNAT`),
        ]),
        branch("cac:DocumentReference", [
          leaf("cbc:ID", number),
          leaf("cbc:DocumentTypeCode", documentTypeCode(sale)),
        ]),
      ]),
    ]),
  );
}

const answerNamespaces = {
  xmlns: "urn:oasis:names:specification:ubl:schema:xsd:ApplicationResponse-2",
  ...componentNamespaces,
};
