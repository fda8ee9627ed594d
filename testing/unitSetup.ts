// Before anything loads Dexie: it looks for a database engine once, when it is imported.
import "fake-indexeddb/auto";

// Node 20 has none, and without one the backend client can't even be created. Loading a real one would take longer than
// most test files; a test that listens brings its own.
globalThis.WebSocket ??= class {
  constructor() {
    throw new Error("Hand the client a WebSocket: this Node has none.");
  }
} as unknown as typeof WebSocket;
