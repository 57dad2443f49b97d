import { isCitation } from "../../links/linkPresentation"
import type { RunStyle } from "../runs/markdownRun"
import type { NativeMarkdownTextStyle } from "./textStyle"

// How a run looks, for the styles of phones and for the classes of browsers.

export const colorOf = (run: RunStyle) => {
  if (run.fileIcon !== undefined) return "fileTextColor"
  if (run.skillName !== undefined) return "skillTextColor"
  if (run.href !== undefined) return isCitation(run.href) ? "citationColor" : "linkColor"
  if (run.role === "heading") return "strongColor"
  if (run.role === "list-marker") return "mutedColor"
  if (run.code) return "inlineCodeColor"
  return run.bold ? "strongColor" : "color"
}

export type RunColor = ReturnType<typeof colorOf>

export const isBold = ({ bold, fileIcon, role, skillName }: RunStyle): boolean =>
  bold === true || role === "heading" || fileIcon !== undefined || skillName !== undefined

export const isUnderlined = ({ fileIcon, href }: RunStyle): boolean =>
  href !== undefined && fileIcon === undefined && !isCitation(href)

export const codeSize = ({ fontSize }: NativeMarkdownTextStyle): number => Math.max(12, fontSize - 2)

export const headingMeasures = ({ headingFontSizes, lineHeight }: NativeMarkdownTextStyle, level = 1) => {
  const fontSize = headingFontSizes[level - 1]!
  return { fontSize, lineHeight: Math.max(fontSize + 6, lineHeight + 2) }
}
