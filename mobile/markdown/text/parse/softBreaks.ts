import { changeNodes } from "./changeNodes"

/** Keeps the line breaks of the source, as people mean them in messages. */
export const nativeMarkdownWithPreservedSoftBreaks = changeNodes((node) =>
  node.type === "soft_break" ? { ...node, type: "line_break" } : undefined
)
