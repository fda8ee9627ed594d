/** As the ref of a page that takes the place of another one: that may have been scrolled down. */
export const showTop = (page: HTMLElement | null): void => page?.scrollIntoView({ block: "start" });
