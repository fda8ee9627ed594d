import { useBackClose } from "./backClose";
import { guardNavigation } from "./navigationGuard";

/**
 * The way back from a page inside a module: a back press and the arrow of the shell do what the page's own link does,
 * which gets the answer. A page with something typed in it asks first.
 */
export function usePageBack(onBack: () => void, isActive = true): () => void {
  const back = () => void guardNavigation(onBack);
  useBackClose(isActive, back);
  return back;
}
