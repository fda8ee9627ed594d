/** The back link of a screen that leads where the shell's own back button leads. */
export const homeBackLabel = "Volver al inicio";

interface HeaderFacts {
  readonly title: string;
  readonly backLabel: string;
  readonly hasBack: boolean;
  /** Whether there is a subtitle, a badge, an action or the read-only mark. */
  readonly hasMore: boolean;
}

interface ShownByShell {
  readonly title: string;
  readonly canGoBack: boolean;
}

/** What a screen's header still has to show below the header of the phone or tablet shell. */
export function pageHeaderParts(facts: HeaderFacts, shell: ShownByShell | null) {
  const shellShowsTitle = shell?.title === facts.title;
  const shellGoesBack = shellShowsTitle && shell.canGoBack && facts.backLabel === homeBackLabel;
  const showsBack = facts.hasBack && !shellGoesBack;
  return { isEmpty: shellShowsTitle && !showsBack && !facts.hasMore, shellShowsTitle, showsBack };
}
