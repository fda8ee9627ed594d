// Before anything loads Dexie: it looks for a database engine once, when it is imported.
import "fake-indexeddb/auto";
