import { createContext } from "react";

export interface ShellHeader {
  readonly title: string;
  readonly canGoBack: boolean;
}

/** What the header of the phone or tablet shell shows above a screen; null where it shows none. */
export const ShellHeaderContext = createContext<ShellHeader | null>(null);
