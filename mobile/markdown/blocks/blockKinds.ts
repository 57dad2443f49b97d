/** Names for the user of all blocks that an agent can write. The keys are the words in the fence, as in "veskora:calc". */
export const RICH_BLOCK_LABELS = {
  summary: "概况",
  timeline: "时间线",
  matrix: "对照表",
  calc: "计算",
  risks: "风险清单",
  checklist: "清单",
  citation: "法条引用",
  evidence: "证据清单",
  steps: "程序步骤",
  chart: "图表",
  svg: "示意图",
  choice: "提问"
} as const

export type RichBlockKind = keyof typeof RICH_BLOCK_LABELS

export const RICH_BLOCK_KINDS = Object.keys(RICH_BLOCK_LABELS) as ReadonlyArray<RichBlockKind>

export const BLOCK_LANGUAGE_PREFIX = "veskora:"

export const richBlockKindFromLanguage = (language: string): RichBlockKind | null => {
  const name = language.trim().toLowerCase()
  return RICH_BLOCK_KINDS.find((kind) => name === BLOCK_LANGUAGE_PREFIX + kind) ?? null
}

export const omittedRichBlockNoteText = (kind: RichBlockKind): string =>
  `${RICH_BLOCK_LABELS[kind]}没有生成完整，已省略。`
