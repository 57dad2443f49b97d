import { expect, it } from "vitest"
import { tabPlusMenuItems } from "./plusMenu"

const AWAY = "连上电脑才能用"

const shown = (recording: boolean, noNotes: string | null, noDates: string | null) =>
  tabPlusMenuItems({ recording, noNotes, noDates }).map(
    ({ attributes, subtitle = "", title }) =>
      `${attributes?.disabled ? "–" : ""}${title}${subtitle && ` (${subtitle})`}`
  )

it.each([
  [
    "without a computer",
    [false, AWAY, AWAY],
    [
      "–记一笔 (连上电脑才能用)",
      "拍材料",
      "导微信文件",
      "–加日程 (连上电脑才能用)",
      "–加待办 (连上电脑才能用)"
    ]
  ],
  [
    "with one that is away",
    [false, null, AWAY],
    ["记一笔 (说完自动归案)", "拍材料", "导微信文件", "–加日程 (连上电脑才能用)", "–加待办 (连上电脑才能用)"]
  ],
  [
    "while a note is spoken",
    [true, null, null],
    ["–记一笔 (正在记)", "拍材料", "导微信文件", "加日程", "加待办"]
  ]
] as const)("what can be begun %s", (_, [recording, noNotes, noDates], items) => {
  expect(shown(recording, noNotes, noDates)).toEqual(items)
})
