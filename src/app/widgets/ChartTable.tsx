interface ChartTableProps {
  /** What the chart shows. */
  label: string;
  /** The name of each part, with what is told about it. */
  rows: readonly { readonly name: string; readonly texts: readonly string[] }[];
}

/** What a chart draws, for those who listen to the page. */
export function ChartTable({ label, rows }: ChartTableProps) {
  return (
    <div className="visually-hidden">
      <table aria-label={label}>
        <tbody>
          {rows.map(({ name, texts }) => (
            <tr key={name}>
              <th scope="row">{name}</th>
              {texts.map((text) => (
                <td key={text}>{text}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
