import { type BlockRules, bold, escapeInline, fromJson, optional } from "../blockRules"
import { complete, items, type Placed, text, words } from "../fields"
import { type ItemTone, itemTone, TONE_SUFFIX } from "../tones"

export interface TimelineItem extends Placed {
  /** The date in the agent's words, such as "2024年春节前后". May be empty. */
  readonly date: string
  readonly title: string
  readonly detail: string | null
  readonly tone: ItemTone
}

export interface TimelineBlock {
  readonly kind: "timeline"
  readonly items: ReadonlyArray<TimelineItem>
}

export const timeline: BlockRules<TimelineBlock> = {
  parse: fromJson((body) => {
    const entries = items(body.items, ["title", "date"], ({ date, detail, title, tone }) =>
      complete({ title: text(title) }, { date: words(date), detail: text(detail), tone: itemTone(tone) })
    )
    return entries && { kind: "timeline", items: entries }
  }),
  flatText: (block) =>
    block.items
      .map(
        ({ date, detail, title, tone }) =>
          `- ${date && `${bold(date)} `}${escapeInline(title)}${optional("：", detail)}${TONE_SUFFIX[tone]}`
      )
      .join("\n")
}
