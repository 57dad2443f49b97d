import { expect, it, vi } from "vitest"

const log: Array<string> = []
const answers: Array<string> = []
vi.doMock("../../theme/overlays/topToast", () => ({ showTopToast: (text: string) => log.push(text) }))
vi.doMock("../../platform/screen/alerts", () => ({
  showAlert: (
    title: string,
    _: string,
    buttons: ReadonlyArray<{ readonly text: string; readonly onPress: () => void }>
  ) => {
    log.push(title)
    const answer = answers.shift()!
    buttons.find(({ text }) => text.startsWith(answer))!.onPress()
  }
}))
vi.doMock("./keptPages", () => ({
  keepPages: async (_: string, pages: ReadonlyArray<{ readonly id: string }>) => {
    await Promise.resolve()
    log.push(...pages.map(({ id }) => `${id} kept`))
  },
  deletePages: (_: string, pages: ReadonlyArray<{ readonly id: string }>) =>
    log.push(...pages.map(({ id }) => `${id} deleted`))
}))
const { photographPages } = await import("./photographPages")

const page = (id: string) => ({
  id,
  name: id,
  type: "file" as const,
  mimeType: "image/png",
  sizeBytes: 1,
  fileUri: id
})

const photograph = async (taken: ReadonlyArray<string>, answered: ReadonlyArray<string>) => {
  log.length = 0
  answers.push(...answered)
  const left = [...taken]
  const { isWhole, pages } = await photographPages({
    draftKey: "contract",
    earlier: 3,
    most: 60,
    photograph: async () => {
      const id = left.shift()!
      return id === "unreadable" ? { attachments: [], error: id } : { attachments: [page(id)], error: null }
    }
  })
  return { isWhole, pages: pages.map(({ id }) => id), log: [...log] }
}

it("counts a page once it is kept, and goes on after one that cannot be read", async () => {
  expect(await photograph(["a", "unreadable", "b"], ["再拍一页", "再拍一页", "完成"])).toEqual({
    isWhole: false,
    pages: ["a", "b"],
    log: ["a kept", "已拍 4 页", "unreadable", "已拍 4 页", "b kept", "已拍 5 页"]
  })
})

it("deletes several pages only when asked twice, and none from before", async () => {
  const { log: said, pages } = await photograph(["a", "b"], ["再拍一页", "取消", "保留", "取消", "删除"])
  expect(pages).toEqual([])
  expect(said.slice(-5)).toEqual([
    "删除刚拍的 2 页？",
    "已拍 5 页",
    "删除刚拍的 2 页？",
    "a deleted",
    "b deleted"
  ])
})
