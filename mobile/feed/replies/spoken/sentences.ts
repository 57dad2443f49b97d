import { withFormulasAsWords } from "../../../theme/text/formulas"
import { withoutStruck, withoutTags } from "../../../theme/text/htmlText"
import { withLinkNames } from "../../../theme/text/linkNames"
import { nameCodexArtifactTemplates } from "../directives/artifactTemplates"
import { nameCodexFileCitations } from "../directives/fileCitations"

/** A sentence is over with its mark, or with its line. */
const END = /[。！？；!?;](?=[^。！？；!?;])|\n/g

/** Only what sets the text. The numbers of a list are read out, and so are signs between figures. */
const SIGNS =
  /^[ \t]*[|:-][ \t|:-]*$|^[ \t]*(?:(?:#{1,6}|>|[-*+])[ \t]+|>$)+|(?<!\*|\d(?=\*\*\d))\*\*(?!\*)|~~|`/gm

/** Markdown as one would read it out. */
const readOut = (markdown: string): string =>
  withoutTags(
    withLinkNames(
      nameCodexFileCitations(nameCodexArtifactTemplates(withFormulasAsWords(withoutStruck(markdown))))
    )
  )
    .replace(SIGNS, "")
    .replace(/[\s|]+/g, " ")
    .trim()

/** What has become whole in a growing text since the given place, and where the next sentence begins. */
export const newSentences = (
  markdown: string,
  from: number,
  isFinished: boolean
): { readonly text: string; readonly end: number } => {
  const rest = markdown.slice(from)
  const last = [...rest.matchAll(END)].at(-1)
  const length = isFinished ? rest.length : last === undefined ? 0 : last.index + 1
  return { text: readOut(rest.slice(0, length)), end: from + length }
}
