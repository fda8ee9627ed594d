import { Eye, Printer, ReceiptText, Sheet, Trash2, Wallet } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionMenu } from "#app/widgets/ActionMenu";
import { EmptyState } from "#app/widgets/EmptyState";
import { IconButton } from "#app/widgets/IconButton";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { ListSection } from "#app/widgets/ListSection";
import { PageHeader } from "#app/widgets/PageHeader";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { SearchInput } from "#app/widgets/SearchInput";
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import { TabBar } from "#app/widgets/TabBar";
import { showToast } from "#app/widgets/toasts";
import styles from "./muestrario.module.css";

const periods = [
  { id: "today", label: "Hoy" },
  { id: "yesterday", label: "Ayer" },
  { id: "week", label: "Esta semana" },
  { id: "month", label: "Este mes" },
  { id: "all", label: "Historial completo" },
];

const states = [
  { id: "all", label: "Todos", count: 48 },
  { id: "paid", label: "Cobrados", count: 47 },
  { id: "void", label: "Anulados", count: 1 },
];

interface Sale {
  code: string;
  kind: string;
  client: string;
  clientId: string;
  status: StatusVariant;
  statusText: string;
  total: string;
}

const sale = (
  code: string,
  kind: string,
  [client, clientId]: readonly [string, string],
  [status, statusText]: readonly [StatusVariant, string],
  total: string,
): Sale => ({ code, kind, client, clientId, status, statusText, total });

const anyone = ["Público General", "—"] as const;
const accepted = ["success", "Aceptado"] as const;
const voided = ["danger", "Anulado"] as const;

const sales: readonly Sale[] = [
  sale("B001-000482", "Boleta", anyone, accepted, "45.10"),
  sale("F001-000037", "Factura", ["Comercial Andina SAC", "20512345678"], accepted, "318.60"),
  sale("B001-000481", "Boleta", ["María Flores", "45871236"], ["info", "Enviando"], "6.50"),
  sale("N001-000210", "Nota de venta", anyone, ["neutral", "Interno"], "27.80"),
  sale("B001-000480", "Boleta", anyone, ["warning", "Vence en 2 días"], "13.00"),
  sale("B001-000479", "Boleta", anyone, ["danger", "Rechazado"], "22.40"),
  sale("B001-000478", "Boleta", anyone, voided, "3.50"),
];

const isVoided = ({ statusText }: Sale) => statusText === "Anulado";
const totalOf = (listed: Sale) => (isVoided(listed) ? <s>{listed.total}</s> : listed.total);
const open = ({ code }: Sale) => showToast(`Detalle de ${code}`);

const columns: readonly Column<Sale>[] = [
  {
    title: "Comprobante",
    cell: ({ code, kind }) => <CellLines isBold title={code} detail={kind} />,
  },
  { title: "Fecha & Hora", cell: () => "24/12 18:42" },
  {
    title: "Cliente / Doc",
    cell: ({ client, clientId }) => <CellLines title={client} detail={clientId} />,
  },
  {
    title: "Cajero / Caja",
    isWideOnly: true,
    cell: () => <CellLines title="Rosa Quispe" detail="Caja 1" />,
  },
  {
    title: "Estado",
    cell: ({ status, statusText }) => <StatusBadge variant={status}>{statusText}</StatusBadge>,
  },
  { title: "Total (S/)", isNumeric: true, cell: (listed) => <strong>{totalOf(listed)}</strong> },
  {
    title: "Acciones",
    isNumeric: true,
    isTitleHidden: true,
    cell: (listed) => (
      <>
        <IconButton icon={Printer} label={`Imprimir ${listed.code}`} />
        <SaleMenu sale={listed} />
      </>
    ),
  },
];

const SaleMenu = ({ sale: listed }: { sale: Sale }) => (
  <ActionMenu
    label={`Más acciones para ${listed.code}`}
    items={[
      { label: "Ver detalle", icon: Eye, onSelect: () => open(listed) },
      { label: "Cambiar método de pago", icon: Wallet, onSelect: () => {}, disabled: true },
      { label: "Anular venta", icon: Trash2, onSelect: () => {}, isDanger: true },
    ]}
  />
);

/** The most common kind of screen: a list of records with its figures and filters. */
export function Records() {
  const [search, setSearch] = useState("");
  const [period, setPeriod] = useState("today");
  const [state, setState] = useState("all");
  const shown = sales.filter(({ code, client }) => `${code} ${client}`.includes(search));

  return (
    <>
      <PageHeader
        title="Gestión de Comprobantes & Ventas"
        subtitle="Boletas, facturas y notas de venta del negocio"
        actions={
          <>
            <SearchInput
              value={search}
              onChange={setSearch}
              placeholder="Buscar por serie, cliente, RUC..."
            />
            <ActionButton icon={Sheet} label="Comprobantes a Excel" variant="secondary" />
          </>
        }
      />
      <KpiBand>
        <KpiCard label="Total vendido" value="S/ 1,842.30" variant="brand" />
        <KpiCard label="Ticket promedio" value="S/ 38.38" />
        <KpiCard label="Efectivo" value="S/ 1,120.10" />
        <KpiCard label="Yape / Plin" value="S/ 402.20" />
        <KpiCard label="Tarjeta" value="S/ 320.00" />
        <KpiCard label="Anulados" value="1" />
      </KpiBand>
      <div className={styles.row}>
        <TabBar tabs={periods} activeTab={period} onTabChange={setPeriod} />
        <TabBar tabs={states} activeTab={state} onTabChange={setState} />
      </div>
      <ListSection title="Comprobantes de hoy" detail={`${shown.length} registros`}>
        <RecordList
          label="Comprobantes"
          items={shown}
          keyOf={({ code }) => code}
          columns={columns}
          phoneRow={(listed) => ({
            title: listed.code,
            subtitle: listed.client,
            more: <StatusBadge variant={listed.status}>{listed.statusText}</StatusBadge>,
            trailing: <>S/ {totalOf(listed)}</>,
            actions: <SaleMenu sale={listed} />,
          })}
          onOpen={open}
          isFaded={isVoided}
          listKey={search}
          empty={<EmptyState icon={ReceiptText} title="No se encontraron comprobantes" />}
          footer="Registro conforme a normativa UBL 2.1 SUNAT / OSE."
        />
      </ListSection>
    </>
  );
}
