// The first import of the main module: what loads after it may call `crypto.randomUUID` at once.

import { installUuidFallback } from "#core/uuid";

if (typeof window !== "undefined") installUuidFallback(window);
