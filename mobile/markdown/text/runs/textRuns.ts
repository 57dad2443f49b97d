import { withoutTags } from "../../../theme/text/htmlText"
import { isHostOrNumber } from "../../links/fileLinks"
import {
  resolveMarkdownInlineCodePresentation,
  resolveMarkdownLinkPresentation
} from "../../links/linkPresentation"
import { childrenOf, type MarkdownNode, nodeTextContent } from "../parse/markdownNode"
import { appendRun, type NativeMarkdownRun, type RunStyle } from "./markdownRun"

const appendAll = (
  runs: Array<NativeMarkdownRun>,
  nodes: ReadonlyArray<MarkdownNode>,
  style: RunStyle
): void => {
  for (const node of nodes) appendNode(runs, node, style)
}

const BEHIND_SITE = /(?<=\w)[/?#]\S*/g
const SITE = /(?:[a-z\d-]+\.)+[a-z]{2,}(?![\w.-])/g

/**
 * "（evil.cn）" for the link "[court.gov.cn](https://evil.cn)": if a link's words name another site than it leads to, the user
 * has to see which.
 */
const otherSite = (node: MarkdownNode, host: string): string => {
  const words = nodeTextContent(node).toLowerCase().replace(BEHIND_SITE, "")
  const isOther = (site: string) =>
    isHostOrNumber(site, false) && !`.${host}`.endsWith(`.${site.replace(/^www\./, "")}`)
  return (words.match(SITE) ?? []).some(isOther) ? `（${host}）` : ""
}

const appendLink = (runs: Array<NativeMarkdownRun>, node: MarkdownNode, style: RunStyle): void => {
  const link = resolveMarkdownLinkPresentation(node.href ?? "")
  switch (link.kind) {
    case "file":
      return appendRun(runs, { ...style, href: link.href, fileIcon: link.icon }, link.label)
    case "external": {
      const look = { ...style, href: link.href, externalHost: link.host }
      appendAll(runs, childrenOf(node), look)
      return appendRun(runs, look, otherSite(node, link.host))
    }
    case "link":
      return appendAll(runs, childrenOf(node), link.href === null ? style : { ...style, href: link.href })
  }
}

const appendCode = (runs: Array<NativeMarkdownRun>, code: string, style: RunStyle): void => {
  const file = style.href === undefined ? resolveMarkdownInlineCodePresentation(code) : null
  if (file === null) appendRun(runs, { ...style, code: true }, code)
  else appendRun(runs, { ...style, href: file.href, fileIcon: file.icon }, file.label)
}

export const appendNode = (runs: Array<NativeMarkdownRun>, node: MarkdownNode, style: RunStyle): void => {
  switch (node.type) {
    case "text":
      return appendRun(runs, style, node.content ?? "")
    case "html_inline":
      return appendRun(runs, style, withoutTags(node.content ?? ""))
    case "code_inline":
      return appendCode(runs, node.content ?? "", style)
    case "soft_break":
      return appendRun(runs, style, " ")
    case "line_break":
      return appendRun(runs, style, "\n")
    case "bold":
      return appendAll(runs, childrenOf(node), { ...style, bold: true })
    case "italic":
      return appendAll(runs, childrenOf(node), { ...style, italic: true })
    case "strikethrough":
      return appendAll(runs, childrenOf(node), { ...style, strikethrough: true })
    case "link":
      return appendLink(runs, node, style)
    case "image":
      return appendRun(runs, style, node.alt ?? node.title ?? "")
    default:
      return node.content === undefined
        ? appendAll(runs, childrenOf(node), style)
        : appendRun(runs, style, nodeTextContent(node))
  }
}

/** What stands within a paragraph, heading or cell. */
export const nativeMarkdownTextRuns = (
  node: MarkdownNode,
  style: RunStyle = {}
): ReadonlyArray<NativeMarkdownRun> => {
  const runs: Array<NativeMarkdownRun> = []
  appendAll(runs, childrenOf(node), style)
  return runs
}
