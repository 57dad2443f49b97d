import { expect, it } from "vitest"
import { createNativeMailSearchToolbarItem, withNativeGlassHeaderItem } from "./nativeGlass"

const plain = { glassEffect: false, hidesSharedBackground: false, sharesBackground: true, variant: "plain" }

it.each([
  ["is plain without a word of its own", {}, {}, plain],
  ["keeps what it says itself", { variant: "done", width: 36 }, {}, { ...plain, variant: "done", width: 36 }],
  ["follows its bar before itself", { sharesBackground: false }, { sharesBackground: true }, plain]
])("an item of a glass header %s", (_, own, overrides, expected) => {
  const item = { type: "button", identifier: "filter" } as const
  expect(withNativeGlassHeaderItem({ ...item, ...own }, overrides)).toEqual({ ...item, ...expected })
})

it("the search in a toolbar is always the one of letters, whatever it is called", () => {
  const item = createNativeMailSearchToolbarItem({ type: "button", placeholder: "搜索案件" })
  expect(item).toEqual({ type: "mailSearchToolbar", placeholder: "搜索案件", useFallbackSearchField: true })
  expect(createNativeMailSearchToolbarItem({}).placeholder).toBe("搜索")
})
