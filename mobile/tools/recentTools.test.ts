import { describe, expect, it } from "vitest"
import {
  appendRecentTool,
  formatCalculatorRecentEntry,
  formatPdfRecentTitle,
  formatRecentToolMeta,
  type RecentToolEntry,
  sanitizeRecentTools
} from "./recentTools"
import { createRecentToolsStore } from "./recentToolsStore"

const use = (title: string, minute: number, more: Partial<RecentToolEntry> = {}): RecentToolEntry => ({
  tool: "calculator",
  title,
  detail: null,
  projectTitle: null,
  at: `2026-09-01T08:${String(minute).padStart(2, "0")}:00.000Z`,
  ...more
})

const titles = (list: ReadonlyArray<RecentToolEntry>) => list.map(({ title }) => title)

describe("the list", () => {
  it("keeps the five newest, whatever the order in which they came", () => {
    const list = [3, 1, 6, 2, 5, 4].reduce<ReadonlyArray<RecentToolEntry>>(
      (kept, minute) => appendRecentTool(kept, use(`${minute}`, minute)),
      []
    )
    expect(titles(list)).toEqual(["6", "5", "4", "3", "2"])
  })

  it("keeps one of equal uses: the newer, or of the same moment the one just added", () => {
    const list = [use("诉讼费", 1, { detail: "旧" }), use("利息", 1)]
    expect(appendRecentTool(list, use(" 诉讼费 ", 1, { detail: "新" }))).toEqual([
      use("诉讼费", 1, { detail: "新" }),
      use("利息", 1)
    ])
    expect(appendRecentTool(list, use("诉讼费", 0, { detail: "更旧" }))).toEqual(list)
    expect(appendRecentTool(list, use("诉讼费", 1, { tool: "image" }))).toHaveLength(3)
  })

  it("takes from storage only what it can read", () => {
    const good = use("诉讼费", 1)
    const stored = [
      { ...good, title: 7 },
      null,
      [],
      { ...good, tool: "abacus" },
      { ...good, at: "昨天" },
      good
    ]
    expect(sanitizeRecentTools(stored)).toEqual([good])
    expect(sanitizeRecentTools({ ...good })).toEqual([])
  })
})

describe("texts", () => {
  it.each([
    [" 甲方 ¥1.00 ； 乙方 ¥2.00；", " 资产 2 项 ", "离婚财产分割 · 甲方 ¥1.00，乙方 ¥2.00", "资产 2 项"],
    [" ； ", "  ", "离婚财产分割", null]
  ])("names a result by its values: %j", (primary, summary, title, detail) => {
    expect(formatCalculatorRecentEntry({ sceneTitle: "离婚财产分割 ", primary, summary })).toEqual({
      title,
      detail
    })
  })

  it.each([
    [2.5, 3],
    [0, 1],
    [Number.NaN, 1]
  ])("counts %d pages as %d", (pageCount, shown) => {
    expect(formatPdfRecentTitle(pageCount)).toBe(`拍卷转 PDF · ${shown} 页`)
  })

  it.each([
    [{ projectTitle: "张某案", detail: "10 页" }, "张某案 · 刚刚"],
    [{ detail: "10 页" }, "10 页 · 刚刚"],
    [{}, "刚刚"]
  ])("says where a result went: %j", (more, meta) => {
    const { end, start } = formatRecentToolMeta(use("诉讼费", 1, more), 0)
    expect(start + end).toBe(meta)
  })
})

/** A storage whose reads and writes end when the test says so; writes take effect in their order. */
const setup = (stored: ReadonlyArray<RecentToolEntry>) => {
  let saved = stored
  const waiting: Array<(fails?: "fails") => Promise<void>> = []
  const answered = (answer: () => typeof stored) =>
    new Promise<typeof stored>((resolve, reject) => {
      waiting.push(async (fails) => {
        if (fails) reject(new Error("The disk is full."))
        else resolve(answer())
        await new Promise((next) => setTimeout(next))
      })
    })
  const store = createRecentToolsStore({
    load: () => {
      const now = saved
      return answered(() => now)
    },
    update: (change) => answered(() => (saved = change(saved)))
  })
  const shown: Array<ReadonlyArray<string>> = []
  store.subscribeRecentTools(() => shown.push(titles(store.recentTools())))
  return { ...store, shown, waiting, stored: () => titles(saved) }
}

describe("the store", () => {
  it("shows a use before it is stored, and then what else was stored", async () => {
    const { recordRecentToolUsage, shown, stored, waiting } = setup([use("旧", 1)])
    const recorded = recordRecentToolUsage(use("新", 2))
    expect(shown).toEqual([["新"]])
    await waiting[0]!()
    expect(shown).toEqual([["新"], ["新", "旧"]])
    expect(stored()).toEqual(["新", "旧"])
    expect(titles(await recorded)).toEqual(["新", "旧"])
  })

  it("does not let what was read before a use hide it", async () => {
    const { loadRecentTools, recentTools, recordRecentToolUsage, waiting } = setup([use("旧", 1)])
    void loadRecentTools()
    void recordRecentToolUsage(use("新", 2))
    void recordRecentToolUsage(use("更新", 3))
    await waiting[0]!()
    await waiting[1]!()
    expect(titles(recentTools())).toEqual(["更新", "新"])
    await waiting[2]!()
    expect(titles(recentTools())).toEqual(["更新", "新", "旧"])
  })

  it("keeps showing a use that could not be stored, and what it knows when nothing can be read", async () => {
    const { loadRecentTools, recordRecentToolUsage, waiting } = setup([])
    const recorded = recordRecentToolUsage(use("新", 2))
    await waiting[0]!("fails")
    expect(titles(await recorded)).toEqual(["新"])
    const loaded = loadRecentTools()
    await waiting[1]!("fails")
    expect(titles(await loaded)).toEqual(["新"])
  })
})
