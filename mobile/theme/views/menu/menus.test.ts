import { describe, expect, it } from "vitest"
import { withMenuActionIconColors } from "./menuActionColors"
import { menuLevel, type MenuActionItem } from "./menuActions"
import { menuPlacement } from "./menuPlacement"

const button = (x: number, y: number) => ({ x, y, width: 44, height: 44 })

describe("menuPlacement", () => {
  const phone = { width: 390, height: 800 }

  it.each([
    ["hangs from the left edge of a trigger on the left", button(40, 100), 0, { left: 40, top: 150 }],
    ["and of one exactly in the middle, as far as it fits", button(173, 100), 0, { left: 128, top: 150 }],
    ["from the right edge of one on the right", button(320, 100), 0, { left: 114, top: 150 }],
    ["and keeps off the edges of the screen", button(2, 100), 0, { left: 12, top: 150 }],
    ["opens downwards with enough room below", button(40, 458), 0, { top: 508, maxHeight: 280 }],
    ["upwards with more room above", button(40, 538), 0, { bottom: 268, maxHeight: 480 }],
    ["and when the keyboard takes the room below", button(40, 400), 300, { bottom: 406, maxHeight: 382 }],
    ["never taller than a list is easy to read", button(40, 0), 0, { top: 50, maxHeight: 480 }]
  ])("%s", (_, trigger, keyboardHeight, expected) => {
    expect(menuPlacement(trigger, phone, keyboardHeight)).toMatchObject(expected)
  })
})

const SORT: MenuActionItem = {
  title: "排序",
  image: "arrow.up",
  subactions: [
    { id: "sort:newest", title: "最新", state: "on" },
    { id: "sort:clear", title: "清除", image: "trash", attributes: { destructive: true } },
    { id: "sort:secret", title: "隐藏", attributes: { hidden: true } }
  ]
}

it("shows the submenu that was entered, and its parent again when the submenu is gone", () => {
  const [newest, clear] = SORT.subactions ?? []
  expect(menuLevel([SORT], ["排序"])).toEqual({ parent: SORT, entries: [newest, clear] })
  const changed = { ...SORT, subactions: [] }
  expect(menuLevel([changed], ["排序"])).toEqual({ parent: null, entries: [changed] })
})

it("gives every icon its colour, also in submenus, unless it has one", () => {
  const own: MenuActionItem = { title: "标记", image: "pencil", imageColor: "#ff9500" }
  const [sort, marked] = withMenuActionIconColors([SORT, own], { icon: "grey", destructiveIcon: "red" })
  expect([sort, ...sort!.subactions!, marked].map((action) => action!.imageColor)).toEqual([
    "grey",
    undefined,
    "red",
    undefined,
    "#ff9500"
  ])
})
