import type { VeskoraReviewDetail, VeskoraReviewFinding } from "@quarnix/contracts/product/reviewMethods"
import * as path from "node:path"

const quoted = (text: string) => text.replace(/^/gm, "> ").replaceAll("\n", "  \n")

const change = (
  {
    clausePath,
    decisionNote,
    explain,
    legalBasis,
    originalContent,
    suggestedContent,
    title
  }: VeskoraReviewFinding,
  index: number
) =>
  [
    `### ${index + 1}. ${title}`,
    clausePath ?? "（合同缺少此条款）",
    explain,
    originalContent && `**合同原文：**\n\n${quoted(originalContent)}`,
    `**建议改为：**\n\n${quoted(decisionNote ?? suggestedContent ?? "")}`,
    legalBasis.length > 0 && `**依据：**${legalBasis.map(({ text }) => text).join("；")}`
  ]
    .filter(Boolean)
    .join("\n\n")

const section = (title: string, parts: ReadonlyArray<string>) =>
  parts.length === 0 ? [] : [`## ${title}`, ...parts]

/** What was adopted becomes a change, what was left open a reminder. What was rejected is not mentioned. */
export const opinionOf = ({ findings, sourceName }: VeskoraReviewDetail) => {
  const decided = (wanted: string) => findings.filter(({ decision }) => decision === wanted)
  const [adopted, undecided, rejected] = [decided("adopted"), decided("pending"), decided("rejected")]
  const name = path.parse(sourceName).name
  return {
    title: `${name}审查意见书`,
    markdown: [
      "# 合同审查意见书",
      `就《${name}》，经审查，提出以下意见。`,
      ...section("修改意见", adopted.map(change)),
      ...section(
        "提示",
        undecided.map(({ explain, title }) => `- **${title}**：${explain}`)
      )
    ].join("\n\n"),
    adopted: adopted.length,
    undecided: undecided.length,
    rejected: rejected.length
  }
}
