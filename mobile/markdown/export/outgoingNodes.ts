import { addressOfPath } from "../links/destinations"
import { fileBasename, formatFilePathPosition } from "../links/filePaths"
import {
  resolveMarkdownInlineCodePresentation,
  resolveMarkdownLinkPresentation
} from "../links/linkPresentation"
import { resolveMediaSource } from "../media/mediaSource"
import { changeNodes } from "../text/parse/changeNodes"
import { type MarkdownNode, nodeTextContent } from "../text/parse/markdownNode"

const linkOf = ({ content = "", href = "", type }: MarkdownNode) => {
  if (type === "code_inline") return resolveMarkdownInlineCodePresentation(content)
  return type === "link" ? resolveMarkdownLinkPresentation(href) : null
}

/** Adds a link's words to the file's name: "转账凭证（30万元）（1.pdf）" for "[转账凭证（30万元）](证据/1.pdf)". */
const withWords = (words: string, path: string, name: string): string => {
  // Folders that the words repeat are left out. A number is none: the "2024" in "2024/3/1" belongs to a date.
  const folders = path.split(/[\\/]/).filter((folder) => /\D/.test(folder))
  const parts = words.split(/[\\/]/)
  const place = parts.slice(0, -1).findLastIndex((part) => folders.some((folder) => part.endsWith(folder)))
  const said = parts.slice(place + 1).join("/")
  if (name.includes(said)) return name
  return said.includes(name) ? said : `${said}（${name}）`
}

/** The text that replaces a picture, or a link to a file: others must not get its address. Null for any other node. */
export const outgoingName = (node: MarkdownNode): string | null => {
  // Another program would load the picture, and its address may tell a stranger about the case.
  if (node.type === "image") return node.alt ?? node.title ?? "图片"
  const link = linkOf(node)
  if (link?.kind !== "file") return null
  const name = fileBasename(formatFilePathPosition(link))
  return node.type === "link" ? withWords(nodeTextContent(node).trim(), link.path, name) : name
}

/** The address by which a case's own computer finds a picture in the case's folder. Null for every other picture. */
const addressInCase = (href: string, caseFolder: string | null): string | null => {
  const picture = resolveMediaSource(href, { imageEmbed: true, workspaceRoot: caseFolder })
  const { kind, reference } = picture ?? {}
  const isInCase = kind === "image" && reference?.kind === "file" && reference.relativePath !== undefined
  return isInCase ? addressOfPath(reference.path) : null
}

/**
 * Changes a text into what may leave the app, with all its line breaks. Give `caseFolder` only for the case's own computer:
 * pictures in that folder then stay, with their whole path, as the computer isn't told the folder.
 */
export const outgoingNodes = (caseFolder: string | null) =>
  changeNodes((node) => {
    if (node.type === "soft_break") return { ...node, type: "line_break" }
    const address = node.type === "image" ? addressInCase(node.href ?? "", caseFolder) : null
    if (address !== null) return { ...node, href: address }
    const name = outgoingName(node)
    return name === null ? undefined : { type: "text", beg: node.beg, end: node.end, content: name }
  })
