import { ActionButton } from "#app/widgets/ActionButton";
import type { Sale } from "#core/db/records/sale";
import { type Page, pageButtons, pageRangeText } from "./pagingRules";
import styles from "./SalesPagination.module.css";
import { SalesWorkbookButton } from "./SalesWorkbookButton";

interface SalesPaginationProps {
  page: Page<Sale>;
  /** Those of all pages. */
  sales: readonly Sale[];
  isToday: boolean;
  onPageChange: (page: number) => void;
}

export function SalesPagination({ page, sales, isToday, onPageChange }: SalesPaginationProps) {
  const { currentPage, totalPages } = page;
  const button = { variant: "secondary", size: "sm" } as const;
  return (
    <div className={styles.pagination}>
      <div className={styles.range}>
        <p>
          {isToday
            ? "Mostrando comprobantes emitidos hoy"
            : "Mostrando comprobantes emitidos en el período seleccionado"}
        </p>
        <p>{pageRangeText(page)}</p>
      </div>
      {totalPages > 1 && (
        <nav aria-label="Páginas" className={styles.pages}>
          <ActionButton
            {...button}
            label="Anterior"
            disabled={currentPage === 1}
            onClick={() => onPageChange(currentPage - 1)}
          />
          {pageButtons(currentPage, totalPages).map((target, index) =>
            target === "..." ? (
              // biome-ignore lint/suspicious/noArrayIndexKey: the two gaps differ in nothing but their place.
              <span key={`gap ${index}`}>...</span>
            ) : (
              <ActionButton
                key={target}
                {...button}
                variant={target === currentPage ? "primary" : "secondary"}
                aria-current={target === currentPage ? "page" : undefined}
                label={String(target)}
                onClick={() => onPageChange(target)}
              />
            ),
          )}
          <ActionButton
            {...button}
            label="Siguiente"
            disabled={currentPage === totalPages}
            onClick={() => onPageChange(currentPage + 1)}
          />
        </nav>
      )}
      <SalesWorkbookButton
        sales={sales}
        report="Reporte de ventas"
        label="Exportar reporte fiscal (Excel/TXT SUNAT)"
        title="Descargar reporte fiscal de ventas en formato CSV / Excel compatible SUNAT"
        size="sm"
      />
    </div>
  );
}
