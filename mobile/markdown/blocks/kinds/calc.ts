import { type BlockRules, bold, escapeInline, fromJson, optional } from "../blockRules"
import { complete, items, record, text } from "../fields"

export interface CalcBlock {
  readonly kind: "calc"
  readonly title: string | null
  readonly items: ReadonlyArray<{
    readonly label: string
    readonly formula: string | null
    /** With its unit. */
    readonly amount: string
  }>
  readonly total: { readonly label: string; readonly amount: string }
  readonly note: string | null
}

export const calc: BlockRules<CalcBlock> = {
  parse: fromJson((body) => {
    const sum = record(body.total)
    return complete(
      {
        items: items(body.items, ({ amount, formula, label }) =>
          complete({ label: text(label), amount: text(amount) }, { formula: text(formula) })
        ),
        total: sum && complete({ label: text(sum.label), amount: text(sum.amount) }, {})
      },
      { kind: "calc", title: text(body.title), note: text(body.note) }
    )
  }),
  flatText: ({ items: entries, note, title, total }) =>
    [
      bold(title ?? "计算"),
      ...entries.map(
        ({ amount, formula, label }) =>
          `- ${escapeInline(label)}：${optional("", formula, " ＝ ")}${escapeInline(amount)}`
      ),
      bold(`${total.label}：${total.amount}`),
      ...(note === null ? [] : ["", escapeInline(note)])
    ].join("\n")
}
