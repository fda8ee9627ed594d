export const pageSize = 40;

export interface Page<Item> {
  readonly paginatedItems: readonly Item[];
  readonly currentPage: number;
  readonly totalPages: number;
  readonly totalItems: number;
}

/** One page of a list; the last one when the list has become shorter than the page that was open. */
export function paginateList<Item>(items: readonly Item[], page: number): Page<Item> {
  const totalPages = Math.max(1, Math.ceil(items.length / pageSize));
  const currentPage = Math.min(Math.max(1, page), totalPages);
  const start = (currentPage - 1) * pageSize;
  return {
    paginatedItems: items.slice(start, start + pageSize),
    currentPage,
    totalPages,
    totalItems: items.length,
  };
}

/** "41–80 de 81 registros · Página 2 de 3" */
export function pageRangeText({ currentPage, totalPages, totalItems }: Page<unknown>): string {
  if (totalItems === 0) return "0 registros · 0 páginas";
  const first = (currentPage - 1) * pageSize + 1;
  const last = Math.min(currentPage * pageSize, totalItems);
  return `${first}–${last} de ${totalItems} registros · Página ${currentPage} de ${totalPages}`;
}

/** The pages to offer, with gaps: the first, the last, and those around the current one. */
export function pageButtons(currentPage: number, totalPages: number): (number | "...")[] {
  const current = Math.min(Math.max(1, currentPage), totalPages);
  const pages = (from: number, to: number) =>
    Array.from({ length: to - from + 1 }, (_, index) => from + index);
  if (totalPages <= 7) return pages(1, Math.max(1, totalPages));
  if (current <= 4) return [...pages(1, 5), "...", totalPages];
  if (current >= totalPages - 3) return [1, "...", ...pages(totalPages - 4, totalPages)];
  return [1, "...", ...pages(current - 1, current + 1), "...", totalPages];
}
