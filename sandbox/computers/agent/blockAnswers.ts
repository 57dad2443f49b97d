import { BLOCK_KINDS, blockFence, exampleBlock } from "@quarnix/shared/blockExamples"
import type { Script } from "./script.ts"

/** One of each kind. The last part comes as slowly as any answer does. */
export function* everyBlock(): Script {
  const text = `案情和下一步都整理好了。\n\n${BLOCK_KINDS.map(exampleBlock).join("\n\n")}`
  yield { do: "say", text, atOnce: text.length - 100 }
}

/** The fence of the first is never closed, the second is no block that anybody knows. */
export function* brokenBlocks(): Script {
  yield {
    do: "say",
    text: `这一块写坏了：\n\n\`\`\`veskora:summary\n{"items": [{"label": "案由"\n\`\`\`\n\n这一块是新的种类：\n\n${blockFence("mindmap", { items: [] })}\n\n这一块仍然可以用：\n\n${exampleBlock("checklist")}`
  }
}

export function* growingBlocks(): Script {
  yield {
    do: "say",
    text: `先看时间线。\n\n${exampleBlock("timeline")}\n\n再看程序。\n\n${exampleBlock("steps")}\n\n以上期限请以收到文书的日期为准。`
  }
}
