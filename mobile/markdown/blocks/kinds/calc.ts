import type { JsonObject } from "@quarnix/shared/jsonFields"
import { type BlockRules, bold, escapeInline, fromJson, optional } from "../blockRules"
import { complete, figure, items, record, text, words } from "../fields"

export interface CalcBlock {
  readonly kind: "calc"
  readonly title: string | null
  readonly items: ReadonlyArray<{
    readonly label: string
    readonly formula: string | null
    /** The amount with its unit, or a dash if the agent gives no amount. */
    readonly amount: string
  }>
  readonly total: { readonly label: string; readonly amount: string } | null
  readonly note: string | null
}

const sumOf = ({ amount, unit, value }: JsonObject): string | null => figure(amount ?? value, unit)

const totalOf = (value: unknown): CalcBlock["total"] => {
  const fields = record(value) ?? { amount: value }
  const sum = sumOf(fields)
  return sum === null ? null : { label: text(fields["label"]) ?? "合计", amount: sum }
}

export const calc: BlockRules<CalcBlock> = {
  parse: fromJson((body) => {
    const lines = items(body.items, ["label"], (line) =>
      complete({ label: text(line["label"]) }, { formula: text(line["formula"]), amount: sumOf(line) ?? "—" })
    )
    return (
      lines && {
        kind: "calc",
        title: words(body.title) || null,
        items: lines,
        total: totalOf(body.total),
        note: text(body.note)
      }
    )
  }),
  flatText: ({ items: entries, note, title, total }) =>
    [
      bold(title ?? "计算"),
      ...entries.map(
        ({ amount, formula, label }) =>
          `- ${escapeInline(label)}：${optional("", formula, " ＝ ")}${escapeInline(amount)}`
      ),
      ...(total === null ? [] : ["", bold(`${total.label}：${total.amount}`)]),
      ...(note === null ? [] : ["", escapeInline(note)])
    ].join("\n")
}
