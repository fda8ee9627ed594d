// Before anything loads Dexie: it looks for a database engine once, when it is imported.
import "fake-indexeddb/auto";
import { WebSocket } from "ws";

// Node 20 has none, and without one the backend client can't even be created.
globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket;
