import { type BlockRules, escapeInline, fromJson } from "../blockRules"
import { complete, items, text } from "../fields"

export interface ChecklistBlock {
  readonly kind: "checklist"
  readonly items: ReadonlyArray<{ readonly text: string; readonly done: boolean }>
}

export const checklist: BlockRules<ChecklistBlock> = {
  parse: fromJson((body) => {
    const todos = items(body.items, ["text"], (item) =>
      complete({ text: text(item.text) }, { done: item.done === true })
    )
    return todos && { kind: "checklist", items: todos }
  }),
  flatText: (block) =>
    block.items.map((item) => `- [${item.done ? "x" : " "}] ${escapeInline(item.text)}`).join("\n")
}
