// Runs on the waiters' page before the application, which is the same as everywhere else.

window.zeltoWaiterPage = true;

addEventListener("load", () => {
  // Without https there is none, and while developing no script for it either.
  navigator.serviceWorker?.register("/mozo-sw.js", { scope: "/mozo" }).catch(() => {});
});
