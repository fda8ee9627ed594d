import { useState } from "react";
import { AreaChart } from "#app/widgets/AreaChart";
import { ColumnChart } from "#app/widgets/ColumnChart";
import { SectionCard } from "#app/widgets/SectionCard";
import { ShareBars } from "#app/widgets/ShareBars";
import styles from "./muestrario.module.css";

const sold = [310, 280, 0, 420, 510, 690, 640];
const weekdays = "LUN MAR MIÉ JUE VIE SÁB DOM".split(" ");
const days = Array.from({ length: 31 }, (_, index) => ({
  name: String(index + 1),
  value: (sold[index % 7] ?? 0) + index * 5,
}));

export function Charts() {
  const [day, setDay] = useState<number>();
  return (
    <>
      <div className={styles.columns}>
        <SectionCard title="Ventas por día" subtitle="Columnas">
          <ColumnChart
            label="Ventas por día"
            columns={weekdays.map((name, index) => {
              const amount = sold[index] ?? 0;
              const lines = [name, `${index + 2} mar`, `${amount / 10} ventas`];
              const isPeak = amount === 690;
              return { key: name, lines, text: `S/${amount}`, percent: amount / 6.9, isPeak };
            })}
          />
        </SectionCard>
        <SectionCard title="Medios de pago" subtitle="Partes de un todo">
          <ShareBars
            label="Medios de pago"
            shares={[
              { key: "CASH", name: "Efectivo", texts: ["23 ops", "S/ 1,120.10"], percent: 61 },
              {
                key: "YAPE",
                name: "Yape / Plin",
                texts: ["9 ops", "S/ 402.20"],
                percent: 22,
                colour: "violet",
              },
              {
                key: "CARD",
                name: "Tarjeta",
                detail: "(débito y crédito)",
                texts: ["4 ops", "S/ 320.00"],
                percent: 17,
                colour: "info",
              },
            ]}
          />
        </SectionCard>
      </div>
      <SectionCard title="Evolución del mes" subtitle="Área; un toque elige el día">
        <AreaChart
          label="Evolución del mes"
          points={days.map((point) => ({
            ...point,
            texts: [`Día ${point.name}`, `S/ ${point.value}.00`],
          }))}
          tickText={(value) => `S/${value}`}
          selectedIndex={day}
          onPick={(index) => setDay(index === day ? undefined : index)}
        />
      </SectionCard>
    </>
  );
}
