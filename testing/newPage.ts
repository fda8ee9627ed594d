import "./unitSetup";
import Dexie from "dexie";
import { IDBFactory } from "fake-indexeddb";
import { vi } from "vitest";

// Runs before each file. It begins as on a page that was just opened, though others ran in this process: it loads every
// module anew, and finds neither their databases nor their stubs.
vi.useRealTimers();
vi.unstubAllGlobals();
vi.unstubAllEnvs();
vi.resetModules();
globalThis.indexedDB = new IDBFactory();
Dexie.dependencies.indexedDB = indexedDB;
