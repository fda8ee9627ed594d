import { useEffect, useEffectEvent, useRef, useState } from "react";
import { dropAddressParameter } from "#access/signIn/googleReturn";

const parameter = "registro";

/**
 * The link of the public website that creates a business. Whoever is signed in is signed out for it, once. Answers
 * whether the sign-up is still under way.
 */
export function useForcedSignup(
  isSignedIn: boolean,
  isReady: boolean,
  forceLogout: () => void,
): boolean {
  const [isForced, setIsForced] = useState(() =>
    new URLSearchParams(location.search).has(parameter),
  );
  const startedAlone = useRef(false);

  const goOn = useEffectEvent((isSomebodyIn: boolean) => {
    if (isSomebodyIn && startedAlone.current) {
      dropAddressParameter(parameter);
      setIsForced(false);
      return;
    }
    startedAlone.current = true;
    if (isSomebodyIn) forceLogout();
  });
  useEffect(() => {
    if (isForced && isReady) goOn(isSignedIn);
  }, [isForced, isReady, isSignedIn]);

  return isForced;
}
