// The plugins that our own Android host brings along. An older host may lack any of them.

import type { CapacitorGlobal, PluginListenerHandle } from "@capacitor/core";
import { listenInAndroid } from "./androidListeners";
import { isAndroidShell } from "./nativeHost";

type PluginName = "ZeltoDevice" | "ZeltoKiosk" | "ZeltoPrinter" | "ZeltoShareTarget";

/** Does this host offer the plugin? The host lists what it has before the page loads. */
export function hasZeltoPlugin(name: PluginName): boolean {
  if (!isAndroidShell()) return false;
  const host = window as { Capacitor?: { PluginHeaders?: readonly { name: string }[] } };
  return host.Capacitor?.PluginHeaders?.some((plugin) => plugin.name === name) ?? false;
}

export async function callZeltoPlugin(
  name: PluginName,
  operation: string,
  options?: object,
): Promise<unknown> {
  const { Capacitor } = await import("@capacitor/core");
  return pluginProxy(Capacitor, name)[operation]?.(options);
}

export function listenToZeltoPlugin(
  name: PluginName,
  event: string,
  handler: () => void,
): () => void {
  return listenInAndroid<unknown>(async (listener) => {
    const { Capacitor } = await import("@capacitor/core");
    const handle = await pluginProxy(Capacitor, name).addListener?.(event, listener);
    return handle as PluginListenerHandle;
  }, handler);
}

type PluginProxy = Record<string, (...args: unknown[]) => Promise<unknown>>;

const proxies = new Map<PluginName, PluginProxy>();

/** Answers directly, never through a promise: a proxy has every method, so also `then`, and would hang it. */
function pluginProxy(bridge: CapacitorGlobal, name: PluginName): PluginProxy {
  const proxy = proxies.get(name) ?? bridge.registerPlugin<PluginProxy>(name);
  proxies.set(name, proxy);
  return proxy;
}
