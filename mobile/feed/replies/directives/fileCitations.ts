import { addressOfPath } from "../../../markdown/links/destinations"
import { fileBasename } from "../../../markdown/links/filePaths"
import { withReplacements } from "../../../theme/text/readableText"
import { type DirectiveAttributes, textDirectives } from "./directives"

/** A place in a file on the computer, as an agent cites it. */
interface CodexFileCitationLink {
  readonly path: string
  readonly href: string
  readonly label: string
}

/** Null if the directive names no file. */
const resolveCodexFileCitationLink = (attributes: DirectiveAttributes): CodexFileCitationLink | null => {
  const path = attributes.get("path")?.trim() ?? ""
  if (path === "") return null
  const line = Number(attributes.get("line_range_start") ?? "")
  const place = Number.isSafeInteger(line) && line > 0 ? `#L${line}` : ""
  return { path, href: addressOfPath(path) + place, label: fileBasename(path) }
}

const codexFileCitationMarkdown = ({ href, label }: CodexFileCitationLink): string => {
  const name = label.replace(/[\\[\]*_`<&]/g, "\\$&")
  // Markdown would read a single backslash before a punctuation mark as an escape.
  const address = href
    .replaceAll("\\", "\\\\")
    .replace(/[<>\r\n]/g, (character) => encodeURIComponent(character))
  return `[${name}](<${address}>)`
}

/** Files that an agent cites become links to them. */
export const renderCodexFileCitationsAsMarkdown = (markdown: string): string =>
  withReplacements(
    markdown,
    textDirectives(markdown, "codex-file-citation").flatMap(({ attributes, ...place }) => {
      const link = resolveCodexFileCitationLink(attributes)
      return link === null ? [] : [{ ...place, text: codexFileCitationMarkdown(link) }]
    })
  )
