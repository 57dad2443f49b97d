import type { VeskoraRunReceipt } from "@quarnix/contracts/orchestration/messageMeta"
import { withCommas } from "@quarnix/shared/withCommas"

// What a run has used, in words.

const formatTokenCount = (count: number) => `${withCommas(String(Math.max(0, Math.round(count))))} token`

/** Tokens that were read from the cache count as input, too. */
const runReceiptInputTokens = ({ cacheReadTokens = 0, inputTokens }: VeskoraRunReceipt): number =>
  inputTokens + cacheReadTokens

const orUnknown = (text: string | undefined) => text?.trim() || "未知"

export const runReceiptPillLabel = (receipt: VeskoraRunReceipt): string =>
  `${receipt.model} · ${formatTokenCount(runReceiptInputTokens(receipt) + receipt.outputTokens)}`

export const runReceiptSummaryLabel = (receipt: VeskoraRunReceipt): string =>
  `${runReceiptPillLabel(receipt)} · ${orUnknown(receipt.costLabel)}`

interface RunReceiptDetailRow {
  readonly label: string
  readonly value: string
}

export const runReceiptDetailRows = (receipt: VeskoraRunReceipt): ReadonlyArray<RunReceiptDetailRow> => {
  const { cacheReadTokens, costLabel, model, outputTokens, provider, reasoningTokens } = receipt
  return [
    { label: "模型", value: model },
    { label: "提供方", value: orUnknown(provider) },
    { label: "输入", value: formatTokenCount(runReceiptInputTokens(receipt)) },
    { label: "输出", value: formatTokenCount(outputTokens) },
    {
      label: "缓存",
      value: cacheReadTokens === undefined ? "未知" : `命中 ${formatTokenCount(cacheReadTokens)}`
    },
    ...(reasoningTokens === undefined ? [] : [{ label: "思考", value: formatTokenCount(reasoningTokens) }]),
    { label: "成本", value: orUnknown(costLabel) }
  ]
}
