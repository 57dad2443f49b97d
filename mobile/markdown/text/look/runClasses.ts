import type { CSSProperties } from "react"
import type { RunStyle } from "../runs/markdownRun"
import { codeSize, colorOf, isBold, isUnderlined, type RunColor } from "./runLook"
import type { NativeMarkdownTextStyle } from "./textStyle"

// In a browser a text inherits its look from what is around it, and classes cost less than styles: the colours of a
// text stand around it as variables.

const COLORS: Readonly<Record<RunColor, string>> = {
  color: "",
  strongColor: "text-(--md-strong)",
  mutedColor: "text-(--md-muted)",
  citationColor: "text-(--md-citation)",
  linkColor: "text-(--md-link)",
  inlineCodeColor: "text-(--md-code)",
  fileTextColor: "text-(--md-file)",
  skillTextColor: "text-(--md-skill)"
}

export const textVariables = (look: NativeMarkdownTextStyle): CSSProperties => ({
  color: look.color,
  ...(look.fontFamily !== undefined && { fontFamily: look.fontFamily }),
  fontSize: look.fontSize,
  lineHeight: `${look.lineHeight}px`,
  ...({
    "--md-strong": look.strongColor,
    "--md-muted": look.mutedColor,
    "--md-citation": look.citationColor,
    "--md-link": look.linkColor,
    "--md-code": look.inlineCodeColor,
    "--md-file": look.fileTextColor,
    "--md-skill": look.skillTextColor,
    "--md-line": look.dividerColor,
    "--md-tint": look.codeBackgroundColor,
    "--md-code-size": `${codeSize(look)}px`
  } as object)
})

export const runClasses = (run: RunStyle): string => {
  const classes = [COLORS[colorOf(run)]]
  if (isBold(run)) classes.push("font-bold")
  if (run.italic) classes.push("italic")
  if (run.code) classes.push("font-mono", run.role === "heading" ? "" : "text-(length:--md-code-size)")
  if (run.strikethrough) classes.push("line-through")
  else if (isUnderlined(run)) classes.push("underline underline-offset-3")
  return classes.join(" ").trim()
}
