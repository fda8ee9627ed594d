// Keeps the application on a waiter's phone, so that it also starts without internet. Before this text the build names
// itself and its files: another build is another script, and the browser takes it whole beside the one that is at work.
// It changes over once no page is open any more.

const prefix = "zelto-";
const kept = () => caches.open(prefix + build.name);

self.addEventListener("install", (event) => event.waitUntil(keepAll()));
self.addEventListener("activate", (event) => event.waitUntil(takeOver()));
self.addEventListener("fetch", (event) => {
  const path = pathOf(event.request);
  if (path) event.respondWith(answer(path, event.request));
});

async function keepAll() {
  const cache = await kept();
  const page = await fetch("/mozo");
  // It has the same address in every build: that of another one would ask for files that aren't here.
  const named = (await page.clone().text()).match(/\/assets\/[\w.-]+/g);
  if (!named?.every((file) => build.files.includes(file))) throw new Error("Another build's page.");
  await cache.put("/mozo", page);
  await cache.addAll(build.files);
}

async function takeOver() {
  const names = await caches.keys();
  const older = names.filter((name) => name.startsWith(prefix) && name !== prefix + build.name);
  await Promise.all(older.map((name) => caches.delete(name)));
  await self.clients.claim(); // the page that brought the first one
}

/** Where the answer to a request is kept; undefined for all that only the server knows. */
function pathOf({ method, mode, url }) {
  const { origin, pathname } = new URL(url);
  if (method !== "GET" || origin !== location.origin) return undefined;
  if (mode === "navigate") return "/mozo";
  return build.files.includes(pathname) ? pathname : undefined;
}

async function answer(path, request) {
  const cache = await kept();
  return (await cache.match(path)) ?? fetch(request);
}
