import { expect, it } from "vitest"
import { caseEntrySyncMeta } from "./caseEntrySyncMeta"

it.each([
  [true, "3小时前", "书房 · 本机缓存可读 amber 2 个对话 · 最近 3小时前"],
  [false, null, "书房 · 已同步 green 2 个对话"]
])("with its computer away: %s", (offline, latestLabel, expected) => {
  const meta = caseEntrySyncMeta({ environmentLabel: "书房", threadCount: 2, latestLabel, offline })
  expect(Object.values(meta).join(" ")).toBe(expected)
})
