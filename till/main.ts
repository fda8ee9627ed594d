/*
 * Installs the one-file program when it runs from outside its place; otherwise runs the till.
 */
import { installProgram, isInstalled } from "./install/installProgram";
import { isOneFile } from "./packedFiles";
import { runTill } from "./runTill";
import { showMessage } from "./showMessage";
import { openTillFolder } from "./tillFolder";

void start();

async function start(): Promise<void> {
  try {
    const folder = openTillFolder();
    if (isOneFile && !isInstalled(folder)) installProgram(folder);
    else await runTill(folder);
    // After an installation, the copy just opened runs on by itself.
    process.exit(0);
  } catch (error) {
    await showMessage(error);
    process.exit(1);
  }
}
