import { expect, it } from "vitest"
import { tabPlusMenuItems } from "./plusMenu"

const shown = (recording: boolean, canRecord: boolean, canCreate: boolean) =>
  tabPlusMenuItems({ recording, canRecord, canCreate }).map(
    ({ attributes, subtitle = "", title }) =>
      `${attributes?.disabled ? "–" : ""}${title}${subtitle && ` (${subtitle})`}`
  )

it.each([
  [
    "without a computer",
    [false, false, false],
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
    [false, true, false],
    ["记一笔 (说完自动归案)", "拍材料", "导微信文件", "–加日程 (连上电脑才能用)", "–加待办 (连上电脑才能用)"]
  ],
  [
    "while a note is spoken",
    [true, true, true],
    ["–记一笔 (正在记)", "拍材料", "导微信文件", "加日程", "加待办"]
  ]
] as const)("what can be begun %s", (_, [recording, canRecord, canCreate], items) => {
  expect(shown(recording, canRecord, canCreate)).toEqual(items)
})
