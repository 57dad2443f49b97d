import { parseMarkdown } from "../../markdown/text/parse/growingMarkdown"
import { spokenWords } from "../../markdown/text/spoken/spokenWords"
import { splitStewardRichBlocks } from "../messages/stewardBlocks"

/** An answer as plain text, for screen readers. */
export const spokenAnswer = (content: string): string =>
  splitStewardRichBlocks(content)
    .flatMap((segment) => {
      switch (segment.kind) {
        case "markdown":
          return spokenWords(parseMarkdown(segment.text))
        case "brief":
          return [
            segment.title ?? "",
            ...segment.items.map(({ lead, text, unit }) => `${lead}${unit ?? ""} ${text}`)
          ]
        case "choice":
          return [segment.reason ?? "", ...segment.questions.map(({ prompt }) => prompt)]
      }
    })
    .map((line) => line.trim())
    .filter(Boolean)
    .join("\n")
