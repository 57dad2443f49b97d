import { type BlockRules, bold, escapeInline, fromJson, optional } from "../blockRules"
import { figure, items, text, words } from "../fields"

export interface SummaryBlock {
  readonly kind: "summary"
  readonly items: ReadonlyArray<{
    /** May be empty. */
    readonly label: string
    readonly value: string
    readonly hint: string | null
  }>
}

export const summary: BlockRules<SummaryBlock> = {
  parse: fromJson((body) => {
    const facts = items(body.items, ["value", "label"], ({ hint, label, unit, value }) =>
      text([label, value]) === null
        ? null
        : { label: words(label), value: figure(value, unit) ?? "—", hint: text(hint) }
    )
    return facts && { kind: "summary", items: facts }
  }),
  flatText: (block) =>
    block.items
      .map(
        ({ hint, label, value }) =>
          `- ${label && `${bold(label)}：`}${escapeInline(value)}${optional("（", hint, "）")}`
      )
      .join("\n")
}
