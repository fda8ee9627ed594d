import { dirname, join } from "node:path";
import { projectFolder } from "./projectFolder";

interface SystemError extends NodeJS.ErrnoException {
  readonly address?: string;
  readonly hostname?: string;
  readonly port?: number;
}

/** What to do about an error of the system that kept the server from starting. Undefined for every other one. */
export function startAdvice(error: unknown, isDemo: boolean): string | undefined {
  const { code, syscall, path, port = 0, address, hostname } = error as SystemError;
  if (code === "EADDRINUSE") {
    const otherPort = isDemo
      ? `start the demo with another one: PORT=${port + 100} npm start -- --demo`
      : "set another PORT in .env";
    return `Port ${port} is taken: stop what uses it, or ${otherPort}`;
  }
  if (code === "EADDRNOTAVAIL" || syscall === "getaddrinfo") {
    return `HOST names ${address ?? hostname}, which is no address of this computer: leave it out, or set 0.0.0.0, which is all of them.`;
  }
  if (code !== "EACCES") return undefined;
  if (syscall === "listen") {
    return `Port ${port} is kept for the system: set a PORT from 1024 on in .env, such as 4400.`;
  }
  if (!path) return undefined;
  const folder = path.startsWith(join(projectFolder, "/")) ? projectFolder : dirname(path);
  return `${path} belongs to somebody else, most likely since this server once ran as root. Give the folder back:
  sudo chown -R ${process.getuid?.()} ${folder}`;
}
