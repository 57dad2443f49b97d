import { BLOCK_EXAMPLES, blockFence } from "@quarnix/shared/blockExamples"
import type { Script } from "./script.ts"

const fence = (kind: keyof typeof BLOCK_EXAMPLES) => blockFence(kind, BLOCK_EXAMPLES[kind])

/** One of each kind. The last part comes as slowly as any answer does. */
export function* everyBlock(): Script {
  const kinds = Object.keys(BLOCK_EXAMPLES) as ReadonlyArray<keyof typeof BLOCK_EXAMPLES>
  const text = `案情和下一步都整理好了。\n\n${kinds.map(fence).join("\n\n")}`
  yield { do: "say", text, atOnce: text.length - 100 }
}

/** The fence of the first is never closed, the second is no block that anybody knows. */
export function* brokenBlocks(): Script {
  yield {
    do: "say",
    text: `这一块写坏了：\n\n\`\`\`veskora:summary\n{"items": [{"label": "案由"\n\`\`\`\n\n这一块是新的种类：\n\n${blockFence("mindmap", { items: [] })}\n\n这一块仍然可以用：\n\n${fence("checklist")}`
  }
}

export function* growingBlocks(): Script {
  yield {
    do: "say",
    text: `先看时间线。\n\n${fence("timeline")}\n\n再看程序。\n\n${fence("steps")}\n\n以上期限请以收到文书的日期为准。`
  }
}
