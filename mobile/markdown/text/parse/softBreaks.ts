import { changeNodes } from "./changeNodes"

/** Each line of the source is a line, as people write to one another. */
export const nativeMarkdownWithPreservedSoftBreaks = changeNodes((node) =>
  node.type === "soft_break" ? { ...node, type: "line_break" } : undefined
)
