/*
 * Shows how customers paid: a banner for the preferred means of payment, a card for each group,
 * and bars that compare them. All three read the same payment statistics, and the look of a group
 * is found by its id, so its colour is the same on its card and on its bar.
 */
import {
  Banknote,
  CircleEllipsis,
  CreditCard,
  HandCoins,
  Landmark,
  Smartphone,
  WalletCards,
} from "lucide-react";
import type { IconComponent } from "#app/widgets/icon";
import { SectionCard } from "#app/widgets/SectionCard";
import type { ChartColour } from "#app/widgets/ShareBar";
import { ShareBars } from "#app/widgets/ShareBars";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import { type PaymentGroupId, preferredPayment } from "../metrics/paymentStatRules";
import type { ReportMetrics } from "../metrics/reportMetricRules";
import { HighlightBanner } from "./HighlightBanner";
import { ShareCard, ShareCards } from "./ShareCard";

/**
 * The record type demands an entry for every payment group, so a new group does not compile until
 * it has an icon and a colour.
 */
const looks: Readonly<Record<PaymentGroupId, readonly [IconComponent, ChartColour]>> = {
  CASH: [Banknote, "brand"],
  YAPE: [Smartphone, "violet"],
  CARD: [CreditCard, "info"],
  TRANSFER: [Landmark, "sun"],
  CREDIT: [HandCoins, "danger"],
  MIXED: [WalletCards, "warning"],
  OTHER: [CircleEllipsis, "ink"],
};

/**
 * In percent. It keeps tiny shares visible in the comparison: 1.2 is drawn as 4, while the text
 * beside it still says 1.2%. The bars can therefore add up to more than 100.
 */
const leastBar = 4;

export function PaymentFlowTab({ metrics: { paymentStats } }: { metrics: ReportMetrics }) {
  // May come back empty, and then the banner is left out.
  const preferred = preferredPayment(paymentStats);
  return (
    <>
      {preferred && (
        <HighlightBanner
          label="Medio de Pago Preferido"
          title={`${preferred.label} es el medio con el que más pagan tus clientes`}
          figure={["Total Recaudado", groupedMoney(preferred.total)]}
        >
          Representa el <strong>{preferred.percentage}%</strong> de todos los ingresos recaudados en
          este período.
        </HighlightBanner>
      )}
      <ShareCards>
        {paymentStats.map(({ id, label, total, count, percentage, avgTicket }) => {
          const [icon, colour] = looks[id];
          // The card gets the percentage as it is; the least width applies only to the comparison
          // below.
          return (
            <ShareCard
              key={id}
              title={label}
              icon={icon}
              share={`${percentage}%`}
              amount={groupedMoney(total)}
              details={[`${count} cobros`, `Ticket prom: S/ ${avgTicket}`]}
              percent={Number(percentage)}
              colour={colour}
            />
          );
        })}
      </ShareCards>
      <SectionCard
        title="Comparativa de Medios de Pago"
        subtitle="Distribución visual de los ingresos por cada vía de cobro"
      >
        <ShareBars
          label="Comparativa de medios de pago"
          shares={paymentStats.map(({ id, label, total, count, percentage }) => ({
            key: id,
            name: label,
            texts: [`${count} ops`, `${groupedMoney(total)} (${percentage}%)`],
            percent: Math.max(leastBar, Number(percentage)),
            colour: looks[id][1],
          }))}
        />
      </SectionCard>
    </>
  );
}
