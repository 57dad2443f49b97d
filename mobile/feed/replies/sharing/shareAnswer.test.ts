import { beforeEach, expect, it, vi } from "vitest"
import { sharing } from "../../../platform/exchange/sharing"
import { shownAlerts } from "../../../platform/screen/alerts.testing"
import type { AnswerExporter } from "./answerExporter"
import { exportAnswer } from "./shareAnswer"

const shareFile = vi.spyOn(sharing, "shareFile")

const run = vi.fn<AnswerExporter["run"]>(async ({ format, title }) => ({
  path: `cache/x/${title}.${format}`,
  name: `${title}.${format}`,
  mimeType: "application/pdf"
}))

const leaving = () => {
  const controller = new AbortController()
  const answer = {
    messages: ["# 代理词\n\n```veskora:summary\n{}\n```", "![借条](借条.png)"],
    writtenAt: "2026-03-02T10:00:00.000Z",
    conversationTitle: "借条",
    format: "pdf" as const,
    exporter: { formats: ["pdf"], unavailable: "", folderAt: () => "/案件", run },
    signal: controller.signal
  }
  return { answer, leave: () => controller.abort() }
}

beforeEach(() => {
  vi.clearAllMocks()
  shownAlerts.length = 0
})

it("has a document made of what can be read, and hands it over under its own title", async () => {
  await exportAnswer(leaving().answer)
  expect(run.mock.calls[0]![0]).toMatchObject({
    title: "代理词",
    markdown: "# 代理词\n\n（概况没有生成完整，已省略）\n\n![](</案件/借条.png>)  \n借条"
  })
  expect(shareFile.mock.lastCall?.[0]).toMatchObject({ title: "代理词.pdf" })
})

it.each([
  ["文件太大", () => run.mockRejectedValueOnce(new Error("文件太大"))],
  ["导出失败，请稍后重试", () => run.mockRejectedValueOnce(new Error("socket closed"))],
  ["此设备无法保存或分享文件。", () => vi.spyOn(sharing, "canShareFiles").mockResolvedValueOnce(false)]
])("says %s", async (message, fail) => {
  fail()
  await exportAnswer(leaving().answer)
  expect(shownAlerts).toEqual([["无法导出", message]])
  expect(shareFile).not.toHaveBeenCalled()
})

it("an answer without a word makes no document", async () => {
  await exportAnswer({ ...leaving().answer, messages: [" \n"] })
  expect(shownAlerts).toContainEqual(["无法导出", "这条回答没有可导出的正文"])
})

it.each([
  ["comes", () => run.mockImplementationOnce(async () => ({ path: "cache/x/a", name: "a", mimeType: "" }))],
  ["fails", () => run.mockRejectedValueOnce(new Error("文件下载已取消。"))]
])("whoever has left hears no more of a document that %s", async (_, end) => {
  const { answer, leave } = leaving()
  end()
  const exporting = exportAnswer(answer)
  leave()
  await exporting
  expect(shareFile).not.toHaveBeenCalled()
  expect(shownAlerts).toEqual([])
})
