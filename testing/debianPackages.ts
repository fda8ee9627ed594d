import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";

/** Installs programs that tests need. False where that isn't possible: on another system, or without being root. */
export function installDebianPackages(...names: readonly string[]): boolean {
  if (!existsSync("/etc/debian_version") || process.getuid?.() !== 0) return false;
  const script = 'apt-get update -qq && apt-get install -y -qq "$@"';
  try {
    // Test files run side by side, and the package manager turns the second one away instead of letting it wait.
    execFileSync("flock", ["/tmp/zelto-apt.lock", "sh", "-c", script, "sh", ...names], {
      env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
      stdio: ["ignore", "ignore", "inherit"],
    });
    return true;
  } catch {
    return false;
  }
}
