// `npm start`: builds what is out of date and runs the server.
import { buildApplication, buildServer, runServer } from "./build.mjs";

buildApplication();
buildServer();
await runServer();
