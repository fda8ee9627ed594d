import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { SmtpMailer } from "./smtpMailer";

/** A mail server that writes down what it is told and accepts it, unless `refuse` begins the line. */
async function openMailServer(refuse = "never") {
  const heard: string[] = [];
  const server = createServer((socket) => {
    let isMessage = false;
    socket.write("220 correo.test\r\n");
    socket.setEncoding("utf8").on("data", (text: string) => {
      for (const line of text.split("\r\n").slice(0, -1)) {
        heard.push(line);
        if (isMessage && line !== ".") continue;
        isMessage = line === "DATA";
        if (line.startsWith(refuse)) socket.write("550 No\r\n");
        else if (line.startsWith("EHLO")) socket.write("250-correo.test\r\n250 AUTH PLAIN\r\n");
        else if (line.startsWith("AUTH")) socket.write("235 Ok\r\n");
        else
          socket.write(
            isMessage ? "354 Go on\r\n" : line === "QUIT" ? "221 Bye\r\n" : "250 Ok\r\n",
          );
      }
    });
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  const address = `smtp://caja:cl%40ve@127.0.0.1:${port}`;
  return { heard, mailer: new SmtpMailer(address, "Zelto <hola@zelto.test>") };
}

test("hands an e-mail to the mail server, accents and all", async () => {
  const { heard, mailer } = await openMailServer();
  const text = "Tu código es 123456.\n\n.Ñandú\n".repeat(5);
  await mailer.send({ to: "ana@ejemplo.pe", subject: "Código", text });

  expect(heard).toContain(`AUTH PLAIN ${Buffer.from("\0caja\0cl@ve").toString("base64")}`);
  expect(heard).toContain("MAIL FROM:<hola@zelto.test>");
  expect(heard).toContain("RCPT TO:<ana@ejemplo.pe>");
  const body = heard.slice(heard.indexOf("", heard.indexOf("DATA")) + 1, heard.lastIndexOf("."));
  expect(Buffer.from(body.join(""), "base64").toString()).toBe(text);
});

test("a refused address is an error, and no address adds commands of its own", async () => {
  const { mailer } = await openMailServer("RCPT");
  const mail = { subject: "x", text: "x" };
  await expect(mailer.send({ ...mail, to: "nadie@ejemplo.pe" })).rejects.toThrow("550 No");
  await expect(mailer.send({ ...mail, to: "a@b.pe>\r\nDATA" })).rejects.toThrow("malformed");
});
