import { randomUUID } from "node:crypto";
import { connect as connectPlain, type Socket } from "node:net";
import { hostname } from "node:os";
import { createInterface } from "node:readline";
import { connect as connectSecure } from "node:tls";
import type { Mail, Mailer } from "./mailer";

const timeoutMs = 30_000;

/**
 * Sends e-mails through a mail server, given as smtps://user:password@host (port 465) or
 * smtp://user:password@host (port 587, encrypted by STARTTLS).
 */
export class SmtpMailer implements Mailer {
  private readonly server: URL;

  constructor(
    serverAddress: string,
    private readonly from: string,
  ) {
    this.server = new URL(serverAddress);
  }

  async send(mail: Mail): Promise<void> {
    const { hostname: host, protocol } = this.server;
    const isSecure = protocol === "smtps:";
    const port = Number(this.server.port || (isSecure ? 465 : 587));
    const socket = isSecure
      ? connectSecure({ host, port, servername: host })
      : connectPlain({ host, port });
    let talk = new Conversation(socket);
    try {
      await talk.expect(220);
      let abilities = await talk.say(`EHLO ${hostname()}`, 250);
      if (!isSecure && /^STARTTLS$/im.test(abilities)) {
        await talk.say("STARTTLS", 220);
        talk = new Conversation(connectSecure({ socket, servername: host }));
        abilities = await talk.say(`EHLO ${hostname()}`, 250);
      } else if (!isSecure && this.server.password && !isLoopback(host)) {
        throw new Error(`The mail server ${host} offers no encryption: the password stays here.`);
      }
      if (this.server.username) {
        const credentials = [this.server.username, this.server.password].map(decodeURIComponent);
        await talk.say(`AUTH PLAIN ${base64(`\0${credentials.join("\0")}`)}`, 235);
      }
      await talk.say(`MAIL FROM:<${addressOf(this.from)}>`, 250);
      await talk.say(`RCPT TO:<${addressOf(mail.to)}>`, 250);
      await talk.say("DATA", 354);
      await talk.say(`${message(this.from, mail)}\r\n.`, 250);
      await talk.say("QUIT", 221).catch(() => "The e-mail is accepted by now.");
    } catch (error) {
      const reason = error instanceof Error ? error.message : error;
      throw new Error(`The mail server in SMTP_URL took no e-mail: ${reason}`);
    } finally {
      talk.end();
      socket.destroy();
    }
  }
}

/** One question, one answer, in turns. */
class Conversation {
  private readonly lines: AsyncIterator<string>;

  constructor(private readonly socket: Socket) {
    socket.setTimeout(timeoutMs, () =>
      socket.destroy(new Error("The mail server does not answer.")),
    );
    this.lines = createInterface({ input: socket })[Symbol.asyncIterator]();
    // A fault also ends the lines, and the answer that is missing then is what gets reported.
    socket.on("error", (error) => {
      this.fault = error;
    });
  }

  private fault: Error | undefined;

  say(command: string, expected: number): Promise<string> {
    this.socket.write(`${command}\r\n`);
    return this.expect(expected);
  }

  /** The whole answer, without its numbers. */
  async expect(code: number): Promise<string> {
    const answer: string[] = [];
    for (;;) {
      const { value: line, done } = await this.lines.next();
      if (done) throw this.fault ?? new Error("The mail server hung up.");
      answer.push(line.slice(4));
      if (line[3] === "-") continue;
      if (!line.startsWith(String(code))) throw new Error(`The mail server answered: ${line}`);
      return answer.join("\n");
    }
  }

  end(): void {
    this.socket.destroy();
  }
}

function message(from: string, { to, subject, text }: Mail): string {
  const body = base64(text).replace(/.{76}/g, "$&\r\n");
  return [
    `From: ${from}`,
    `To: <${addressOf(to)}>`,
    `Subject: =?UTF-8?B?${base64(subject)}?=`,
    `Date: ${new Date().toUTCString().replace("GMT", "+0000")}`,
    `Message-ID: <${randomUUID()}@${addressOf(from).split("@")[1]}>`,
    "MIME-Version: 1.0",
    "Content-Type: text/plain; charset=utf-8",
    "Content-Transfer-Encoding: base64",
    "",
    body,
  ].join("\r\n");
}

/** "Zelto <hola@zelto.pe>" gives hola@zelto.pe. A line break would let an address add commands. */
function addressOf(person: string): string {
  const address = /<([^<>]+)>$/.exec(person)?.[1] ?? person;
  if (/[\s<>]/.test(address)) throw new Error("An e-mail address is malformed.");
  return address;
}

const base64 = (text: string) => Buffer.from(text).toString("base64");
const isLoopback = (host: string) => ["localhost", "127.0.0.1"].includes(host);
