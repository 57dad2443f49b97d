import { type BlockRules, bold, escapeInline, fromJson } from "../blockRules"
import { items, type Placed, words, text } from "../fields"
import { RICH_BLOCK_MAX_ARTICLE } from "../limits"

export interface CitationItem extends Placed {
  /** `law` and `article` may both be empty if `text` is there. */
  readonly law: string
  readonly article: string
  readonly text: string | null
  readonly note: string | null
}

export interface CitationBlock {
  readonly kind: "citation"
  readonly items: ReadonlyArray<CitationItem>
}

/** Law and article, as far as they are known. */
export const provisionName = ({ article, law }: CitationItem): string =>
  [law, article].filter((part) => part !== "").join(" · ")

export const citation: BlockRules<CitationBlock> = {
  parse: fromJson((body) => {
    const provisions = items(body.items, ["law"], (item) => {
      const law = words(item.law)
      const wording = text(item.text, RICH_BLOCK_MAX_ARTICLE)
      // "47" alone could be a page or a paragraph: it becomes "第47条".
      const article = words(item.article).replace(/^\d+$/, "第$&条")
      return law + article === "" && wording === null
        ? null
        : { law, article, text: wording, note: text(item.note) }
    })
    return provisions && { kind: "citation", items: provisions }
  }),
  flatText: (block) =>
    block.items
      .map((item) => {
        const name = provisionName(item)
        const lines = item.text?.split(/\r\n?|\n/) ?? []
        const quoted = [
          ...(name === "" ? [] : [bold(name)]),
          ...lines.map((line) => `> ${escapeInline(line)}`)
        ].join("\n")
        return item.note === null ? quoted : `${quoted}\n\n${escapeInline(item.note)}`
      })
      .join("\n\n")
}
