import type {
  VeskoraMessageArtifact,
  VeskoraMessageCitation,
  VeskoraRunReceipt
} from "@quarnix/contracts/orchestration/messageMeta"
import { expect, it } from "vitest"
import { artifactFileName, artifactMetaLabel } from "./artifacts"
import { citationEntryLabel, citationSourceFileName, groupCitationCards } from "./citationCards"
import { citationSourceKindLabel, citationSummaryLabel, groupCitationsBySource } from "./citationSummary"
import { runReceiptDetailRows, runReceiptSummaryLabel } from "./runReceipt"

const cite = (sourceId: string, more: Partial<VeskoraMessageCitation> = {}): VeskoraMessageCitation => ({
  marker: "",
  sourceId,
  label: sourceId,
  ...more
})

it("keeps together what is cited of one source, with the path that any of it tells", () => {
  const groups = groupCitationCards([
    cite("借条", { path: " " }),
    cite(" HTTPS://a.cn/1"),
    cite("借条"),
    cite("借条", { path: "证据/借条.txt" }),
    cite("https://a.cn/2", { path: "b.html" })
  ])
  expect(groups.map(({ entries, path, url }) => [entries.map(({ index }) => index), path, url])).toEqual([
    [[0, 2, 3], "证据/借条.txt", undefined],
    [[1], undefined, "HTTPS://a.cn/1"],
    [[4], "b.html", undefined]
  ])
  expect(citationSourceFileName({ label: "借条" }, "证据/借条.txt")).toBe("借条.txt")
})

it.each([
  ["with gaps", ["[1]", "[3]", "[5]"], [1, 3, 5]],
  ["in another order", ["[2]", "[1]#第三条"], [2, 1]],
  ["of their places where there are no others", ["借条.pdf#第二笔", ""], [1, 2]],
  ["that no other source has", ["", "[1]", "[2]"], [3, 1, 2]]
])("sources have the numbers by which the answer names them, %s", (_, markers, numbers) => {
  const groups = groupCitationCards(markers.map((marker, index) => cite(`${index}`, { marker })))
  expect(groups.flatMap(({ entries }) => entries.map(({ number }) => number))).toEqual(numbers)
})

it("sums up what an answer rests on", () => {
  const all = [
    cite("借条", { kind: "source_file" }),
    cite("合同"),
    cite("借条", { path: "a.txt", marker: "2" })
  ]
  expect(groupCitationsBySource(all)).toEqual([
    { sourceId: "借条", label: "借条", kind: "source_file", path: "a.txt", citations: [all[0], all[2]] },
    { sourceId: "合同", label: "合同", kind: undefined, path: undefined, citations: [all[1]] }
  ])
  expect([all, all.slice(0, 1), []].map((cited) => citationSummaryLabel(cited))).toEqual([
    "引用 2 份材料 · 3 处",
    "引用 1 份材料",
    null
  ])
  expect(all.map(({ kind }) => citationSourceKindLabel(kind))).toEqual(["案卷材料", null, null])
})

it.each([
  ["合同.pdf#第三条", "第三条"],
  ["[2]", "第 3 处"],
  ["合同.pdf#12", "12"],
  ["#", "第 3 处"],
  ["", "第 3 处"]
])("the third place of a source, with the marker %j, is called %s", (marker, label) => {
  expect(citationEntryLabel({ placeInSource: 3, citation: cite("a", { marker }) })).toBe(label)
})

it("counts what was read from the cache, and says what nobody knows", () => {
  const receipt: VeskoraRunReceipt = {
    model: "M",
    inputTokens: 1_234_000,
    outputTokens: 67.5,
    costLabel: " "
  }
  expect(runReceiptSummaryLabel({ ...receipt, cacheReadTokens: 500 })).toBe("M · 1,234,568 token · 未知")
  const valueOf = (row: string, more: Partial<VeskoraRunReceipt> = {}) =>
    runReceiptDetailRows({ ...receipt, ...more }).find(({ label }) => label === row)?.value
  expect([valueOf("缓存"), valueOf("缓存", { cacheReadTokens: 0 })]).toEqual(["未知", "命中 0 token"])
  expect([valueOf("思考"), valueOf("思考", { reasoningTokens: 9 })]).toEqual([undefined, "9 token"])
})

const artifact = (
  title: string,
  path: string,
  kind?: VeskoraMessageArtifact["kind"]
): VeskoraMessageArtifact => ({ id: "1", title, path, ...(kind && { kind }) })

it.each([
  ["合同.PDF", "a.docx", "document", "合同.PDF"],
  ["第3.2条意见", "稿/a.DOCX", "pdf", "第3.2条意见.docx"],
  ["起诉状", "稿/a", "markdown", "起诉状.md"],
  ["录音", "a", "media", "录音"],
  ["判决书.ofd", "稿/判决书.ofd", "document", "判决书.ofd"],
  ["代理词", "稿/代理词.wps", undefined, "代理词.wps"],
  [" ", ".zip", undefined, "产出"]
] as const)("%j at %s of the kind %s is the file %s", (title, path, kind, name) => {
  expect(artifactFileName(artifact(title, path, kind))).toBe(name)
})

it("says what an artifact is, which version, and how old", () => {
  const now = Date.parse("2026-03-01T10:05:00Z")
  const written = { ...artifact("a", "a", "document"), version: 3, updatedAt: "2026-03-01T10:00:00Z" }
  expect(artifactMetaLabel(written, now)).toBe("文档 · v3 · 5分钟前")
  expect(artifactMetaLabel(artifact("a", "a"), now)).toBe("产出")
})
