import { type BlockRules, bold, escapeInline, fromJson, optional } from "../blockRules"
import { complete, items, text } from "../fields"

export interface SummaryBlock {
  readonly kind: "summary"
  readonly items: ReadonlyArray<{
    readonly label: string
    readonly value: string
    readonly hint: string | null
  }>
}

export const summary: BlockRules<SummaryBlock> = {
  parse: fromJson((body) => {
    const facts = items(body.items, ({ hint, label, value }) =>
      complete({ label: text(label), value: text(value) }, { hint: text(hint) })
    )
    return facts && { kind: "summary", items: facts }
  }),
  flatText: (block) =>
    block.items
      .map(
        ({ hint, label, value }) => `- ${bold(label)}：${escapeInline(value)}${optional("（", hint, "）")}`
      )
      .join("\n")
}
