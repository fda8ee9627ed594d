/*
 * Drives a till in the browser through registering a company, selling, voiding and correcting
 * boletas, and compares what the screen says with what the simulated tax authority received. Each
 * test starts from openTrial, which leaves a signed-in till with its certificate uploaded; sales
 * then go through sell, and taxAuthority.documents is read for the names and services of what
 * arrived. Cutting the connection decides what waits on the till and when it goes out.
 * Registration and the catch-up after it have to come before the first sale.
 */
import { type Browser, expect, type Page } from "@playwright/test";
import { createTestCertificate } from "../backend/server/demo/taxAuthority/testCertificate";
import { testSolAccount } from "../backend/server/demo/taxAuthority/testTaxAuthority";
import { test } from "../testing/backend/backendFixture";
import { newDevice, type TestBackend } from "../testing/backend/testBackend";
import {
  answer,
  newEmail,
  password as ownersPassword,
  signInByCode,
} from "../testing/backend/testShop";
import { catchUp, confirmByCode, goHome, openModule, signedIn } from "../testing/host/signedIn";
import { testProduct, testShift } from "../testing/records";

const password = "una buena clave";
const ruc = "20100070970";

test("the owner registers her company, and boletas sold without internet are accepted later", async ({
  browser,
  backend,
  taxAuthority,
}) => {
  const { till } = await openTrial(browser, backend);
  await openModule(till, "Punto de Venta");
  await till.context().setOffline(true);
  const receipt = await sell(till);
  // Twenty bytes in Base64 make 27 characters and one "=", which is what the pattern looks for. If
  // the receipt shows no digest, the search in the dialog further down is for the word "none".
  const digest = /[A-Za-z0-9+/]{27}=/.exec(await receipt.innerText())?.[0] ?? "none";
  await expect(receipt.getByRole("img", { name: /QR/ })).toBeVisible();
  // Names are matched by substring and a click on several matches fails, so last() settles on one
  // button. The same goes for the other "Cerrar" buttons here.
  await receipt.getByRole("button", { name: "Cerrar" }).last().click();

  await till.context().setOffline(false);
  await till.getByRole("button", { name: "Área administrativa" }).click();
  await openModule(till, "Ventas Historial");
  const sale = till.getByRole("row", { name: /Boleta/ });
  // Nothing on the page is pressed to send the boleta: the assertion retries until the till has
  // delivered it by itself after the connection came back.
  await expect(sale).toContainText("Aceptado");
  await till.getByRole("button", { name: /^XML de/ }).click();
  const document = till.getByRole("dialog", { name: /Comprobante Electrónico/ });
  await expect(document).toContainText("ACEPTADO");
  await expect(document).toContainText(digest);
  // With "as const" each entry stays a pair of a string and a RegExp; otherwise both halves would
  // have the type of either. "B..." stands for a B and three more characters of the series, and
  // the 1 is the number of the first sale.
  for (const [button, name] of [
    ["Descargar XML", new RegExp(`^${ruc}-03-B...-1\\.xml$`)],
    ["Descargar CDR", new RegExp(`^R-${ruc}-03-B...-1\\.xml$`)],
  ] as const) {
    // The wait has to begin before the click and be awaited after it, or a quick download could be
    // over before anyone listens.
    const downloading = till.waitForEvent("download");
    await document.getByRole("button", { name: button }).click();
    expect((await downloading).suggestedFilename()).toMatch(name);
  }
  expect(taxAuthority.documents.map(({ name }) => name)).toContainEqual(
    expect.stringMatching(new RegExp(`^${ruc}-03-B...-1$`)),
  );
});

test("a trial that becomes real declares what it sells from then on, and nothing else", async ({
  browser,
  backend,
  taxAuthority,
}) => {
  const { store, till } = await openTrial(browser, backend);
  // Documents that came before this moment are left out of the comparison.
  const before = taxAuthority.documents.length;
  // The newest documents stand first in the list, so the slice from the front holds those added
  // since "before". A name such as 20100070970-03-B001-1 with the service BETA becomes "03-1
  // BETA": type, number, service. Sorting makes the order of arrival irrelevant.
  const received = () =>
    taxAuthority.documents
      .slice(0, taxAuthority.documents.length - before)
      .map(({ name, service }) => `${name.split("-")[1]}-${name.split("-")[3]} ${service}`)
      .sort();
  await openModule(till, "Punto de Venta");
  await sellAndClose(till);
  // The first boleta must have arrived before the connection is cut, so that the second is the one
  // still waiting on the till when the business becomes real.
  await expect.poll(received).toEqual(["03-1 BETA"]);
  await till.context().setOffline(true);
  await sellAndClose(till);

  const owners = newEmail();
  await backend.addAccount(owners, ownersPassword);
  // Platform owners are known by their address in this table, so the row has to be there before
  // the call that makes the business real.
  await backend.database.query("insert into private.platform_owners values ($1)", [owners]);
  const owner = await signInByCode(backend, newDevice(), owners);
  // The switch is made from another device while the till is offline, so the till goes on voiding
  // without having heard of it.
  await answer(owner.rpc("platform_set_tenant_real", { p_tenant_id: store }));

  await goHome(till);
  await openModule(till, "Ventas Historial");
  for (const number of [2, 1]) await voidSale(till, number);
  await till.context().setOffline(false);
  // Voiding the two boletas yields two credit notes, type 07, with numbers of their own.
  // Everything goes to BETA, even what arrives after the switch, because it belongs to sales from
  // the trial. The list is written in sorted order, as received returns it.
  const trials = ["03-1 BETA", "03-2 BETA", "07-1 BETA", "07-2 BETA"];
  await expect.poll(received).toEqual(trials);

  await goHome(till);
  await openModule(till, "Personalización del negocio");
  await till.getByRole("button", { name: "Facturación electrónica (SUNAT)" }).click();
  const onlyNotes = till.getByText("En pruebas, este negocio solo emite notas de venta");
  await expect(onlyNotes).toBeVisible();
  await till.getByLabel("Ambiente").selectOption("Producción");
  // The hint follows the choice in the form, before anything is saved.
  await expect(onlyNotes).toBeHidden();
  await saveCompany(till);
  await expect(till.getByText("Datos de facturacion guardados")).toBeVisible();
  await catchUp(till);

  await goHome(till);
  await openModule(till, "Punto de Venta");
  await sellAndClose(till);
  // Numbering goes on after the trial: the next boleta is 3, not 1. It sorts between "03-2 BETA"
  // and "07-1 BETA", hence the second sort.
  await expect.poll(received).toEqual([...trials, "03-3 PRODUCCION"].sort());
});

test("on her phone the owner finds what SUNAT refused, and takes it back", async ({
  browser,
  backend,
  taxAuthority,
}) => {
  const { till, email } = await openTrial(browser, backend);
  await openModule(till, "Punto de Venta");
  const before = taxAuthority.documents.length;
  await sellAndClose(till);
  // Without this wait the refusal set next could hit the first boleta instead of the second.
  await expect.poll(() => taxAuthority.documents.length).toBe(before + 1);
  // The answer stays in force until it is set again: the credit note made on the phone is refused
  // under it as well.
  taxAuthority.answerNext("rejected");
  await sellAndClose(till);
  await tellsBell(till, "SUNAT rechazados: 1");

  // tap() works only in a context with hasTouch. The new context shares no storage with the till,
  // so the phone starts as an unknown device and has to confirm a code.
  const size = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true };
  const phone = await (await browser.newContext({ ...size, baseURL: backend.url })).newPage();
  await phone.goto("/");
  await phone.getByLabel("Correo electrónico").fill(email);
  await phone.getByLabel("Contraseña", { exact: true }).fill(password);
  await phone.getByRole("button", { name: "Iniciar Sesión" }).tap();
  // A code was already used for this address at registration. Waiting for the heading lets the new
  // one be issued before it is read.
  await expect(phone.getByRole("heading", { name: "Código de verificación" })).toBeVisible();
  await phone.getByLabel("Código").fill(backend.lastCode(email));
  await phone.getByRole("button", { name: "Verificar y entrar" }).tap();
  await phone.getByRole("button", { name: "Omitir" }).tap();
  await phone.getByRole("button", { name: "Ver ventas" }).tap();
  await expect(phone.getByText("1 comprobante rechazado por revisar")).toBeVisible();

  // The credit note is refused, too: the first boleta still counts.
  await phone.getByRole("button", { name: /^Más acciones para B...-0*1$/ }).tap();
  await phone.getByRole("button", { name: "Anular comprobante" }).tap();
  await phone.getByRole("button", { name: "Confirmar Anulación" }).tap();
  await phone.getByRole("button", { name: "2 comprobantes rechazados por revisar" }).tap();
  const listed = phone.getByRole("list", { name: "Comprobantes" }).getByRole("listitem");
  // The two entries are the second boleta, itself refused, and the first, whose credit note was
  // refused.
  await expect(listed).toHaveCount(2);

  taxAuthority.answerNext("accepted");
  // Opens the document dialog of the sale with this number. The pattern skips leading zeros and
  // ends at the number, so 1 finds 000001 but not 000011.
  const inspect = async (number: number) => {
    const more = new RegExp(`^Más acciones para B...-0*${number}$`);
    await phone.getByRole("button", { name: more }).tap();
    await phone.getByRole("button", { name: "Comprobante XML / CDR" }).tap();
    return phone.getByRole("dialog", { name: /Comprobante Electrónico/ });
  };
  const voided = await inspect(1);
  await voided.getByRole("button", { name: "Reenviar a SUNAT" }).tap();
  // The dialog belongs to sale 1, yet shows number 2: the refused credit note was the first of its
  // kind, and sending it again takes the next number.
  await expect(voided).toContainText(/B...-000002 · Aceptado/);
  await voided.getByRole("button", { name: "Cerrar" }).last().tap();
  await expect(listed).toHaveCount(1);
  // A refused boleta is taken back from its own dialog. With sale 1 settled before, the filtered
  // list is then empty.
  await (await inspect(2)).getByRole("button", { name: "Anular la venta" }).tap();
  await phone.getByRole("button", { name: "Confirmar Anulación" }).tap();
  await expect(phone.getByText("No se encontraron comprobantes")).toBeVisible();

  await phone.getByRole("navigation", { name: "Secciones" }).getByText("Más").tap();
  await openModule(phone, "Personalización del negocio");
  // It lies where the module did: a second tap there at once means nothing.
  await phone.getByRole("button", { name: "Facturación electrónica (SUNAT)" }).press("Space");
  // This must be visible first: the count of zero below would also hold on a panel that has not
  // been drawn yet.
  await expect(phone.getByRole("button", { name: "Subir certificado" })).toBeVisible();
  await expect(phone.getByText("Firma en esta caja")).toHaveCount(0); // it is no till
});

/** A new business that tries things out, at the till where its owner has just registered the company. */
async function openTrial(browser: Browser, backend: TestBackend) {
  const [store = ""] = await backend.addBusiness({ isSandbox: true });
  const email = `elena@${store}.pe`;
  const cashierId = await backend.addManager(store, password, { email, name: "Elena Rojas" });
  await backend.addRecord(store, "products", {
    ...testProduct({ id: `${store}-empanada`, tenantId: store }),
  });
  // The shift is stored under the manager's own id before she signs in, so the tests can sell at
  // once without opening one.
  await backend.addRecord(store, "cashShifts", {
    ...testShift({ id: `${store}-turno`, tenantId: store, cashierId }),
  });
  const till = await signedIn(browser, await backend.addDevice(store), email, password);
  await register(till, () => confirmByCode(till, backend, email));
  await catchUp(till); // the store's record says that its boletas are real now
  await goHome(till);
  return { store, till, email };
}

/**
 * Fills in the company, saves it, and only then uploads a certificate and enables signing on this
 * till. The caller supplies the confirmation step, so nothing here needs the backend or the
 * address.
 */
async function register(till: Page, confirm: () => Promise<void>): Promise<void> {
  await openModule(till, "Personalización del negocio");
  await till.getByRole("button", { name: "Facturación electrónica (SUNAT)" }).click();
  const fields: [string | RegExp, string][] = [
    ["RUC (11 dígitos)", ruc],
    ["Dirección fiscal", "Jr. Unión 120"],
    ["Departamento", "LIMA"],
    ["Provincia", "LIMA"],
    ["Distrito", "LIMA"],
    ["Ubigeo (6 dígitos)", "150101"],
    ["Usuario SOL secundario", testSolAccount.user],
    ["Clave SOL", testSolAccount.password],
  ];
  for (const [label, text] of fields) {
    // Exact, because a label would otherwise match any longer one that contains it.
    await till.getByLabel(label, { exact: true }).fill(text);
  }
  await saveCompany(till);
  await confirm();

  await till.getByLabel("Archivo .pfx o .p12").setInputFiles({
    name: "empresa.p12",
    mimeType: "application/x-pkcs12",
    buffer: createTestCertificate({ ruc, password: "prueba" }),
  });
  await till.getByLabel("Contraseña del certificado").fill("prueba");
  await till.getByRole("button", { name: "Subir certificado" }).click();
  await till.getByLabel("Nombre de la caja").fill("Caja 1");
  await till.getByRole("button", { name: "Habilitar firma en esta caja" }).click();
  await expect(till.getByText("Firma habilitada en esta caja")).toBeVisible();
}

/**
 * Serves both the registration and the later change of environment. It returns right after the
 * last press, so the caller has to wait for what follows, be it the code or the message that the
 * data were saved.
 */
async function saveCompany(till: Page): Promise<void> {
  await till.getByRole("button", { name: "Guardar facturación" }).click();
  await till.getByLabel("Tu contraseña (Elena Rojas)").fill(password);
  await till.getByRole("button", { name: "Sí, guardar facturación" }).click();
}

/** It looks soon after the start. Its press leads to the document. */
async function tellsBell(till: Page, notice: string): Promise<void> {
  await till.reload();
  const bell = till.getByRole("button", { name: "Notificaciones: 1 por revisar" });
  await expect(bell).toBeVisible();
  await bell.click();
  await till.getByRole("button", { name: notice }).click();
  await expect(till.getByText("1 comprobante rechazado por revisar")).toBeVisible();
}

async function voidSale(till: Page, number: number): Promise<void> {
  // The blank after the number keeps 2 from matching 20. The locator is looked up anew at each
  // use, so it still finds the row after the sale has changed.
  const sale = till.getByRole("row", { name: new RegExp(`^B...-0*${number} `) });
  await sale.getByRole("button", { name: /^Más acciones/ }).click();
  await till.getByRole("button", { name: "Anular comprobante" }).click();
  const dialog = till.getByRole("dialog", { name: "Anular Venta & Devolver Stock" });
  await dialog.getByRole("button", { name: "Confirmar Anulación" }).click();
  await expect(sale).toContainText("Anulado");
}

async function sellAndClose(till: Page): Promise<void> {
  const receipt = await sell(till);
  await receipt.getByRole("button", { name: "Cerrar" }).last().click();
}

/**
 * Sells one empanada for the exact amount and returns the receipt still open, for the caller to
 * read and close. It fails before paying if the till offers no boleta.
 */
async function sell(till: Page) {
  await till.getByRole("button", { name: /^Empanada de carne/ }).click();
  await till.getByRole("button", { name: "Pagos" }).click();
  await expect(till.getByRole("button", { name: "Boleta" })).toBeVisible();
  await till.getByRole("button", { name: "Exacto" }).click();
  await till.getByRole("button", { name: "Validar" }).click();
  const receipt = till.getByRole("dialog", { name: "Vista previa de impresión" });
  await expect(receipt).toBeVisible();
  return receipt;
}
