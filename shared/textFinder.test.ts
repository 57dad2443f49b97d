import { expect, it } from "vitest"
import { inBothWidths, textFinder } from "./textFinder"

const TITLES = [
  "转账记录.PDF",
  "借条 2026",
  "云岭（上海）诉顾某：利率10％",
  "(2026)京0105民初12号　￥500",
  "热合曼•依明欠薪",
  "高文马的账户",
  "O’Brien诉阮氏红（NGUYỄN THỊ HỒNG）",
  "Mu\u0308ller护照",
  "\u2ee2某诉\uf9e1某欠薪"
]

it.each([
  ["  ", [0, 1, 2, 3, 4, 5, 6, 7, 8]],
  [" 记录 ", [0]],
  ["pdf", [0]],
  ["ｐｄｆ", [0]],
  ["录.Pdf", [0]],
  ["2026", [1, 3]],
  ["(上海)", [2]],
  [":利率10%", [2]],
  ["（2026）京０１０５", [3]],
  ["12号 ¥500", [3]],
  ["合曼·依", [4]],
  ["合曼・依", [4]],
  // As they come out of some PDF files.
  ["合曼∙依", [4]],
  ["\u2fbc\u2f42\u2ee2的账\u2f3e", [5]],
  ["马某", [8]],
  ["李某", [8]],
  ["o'brien", [6]],
  ["O‘Brien", [6]],
  ["nguyen thi", [6]],
  ["Müller", [7]]
])("%j finds %j", (query, found) => {
  const finds = textFinder(query)
  expect(TITLES.flatMap((title, place) => (finds(title) ? [place] : []))).toEqual(found)
})

it.each([
  ["借条", ["借条"]],
  ["(2026)京0105", ["(2026)京0105", "（2026）京0105"]],
  ["利率10％", ["利率10％", "利率10%"]],
  ["热合曼·依明", ["热合曼·依明", "热合曼•依明"]],
  ["O'Brien", ["O'Brien", "O’Brien"]],
  ["古丽·买(原告)", ["古丽·买(原告)", "古丽·买（原告）", "古丽•买(原告)", "古丽•买（原告）"]],
  ["甲方:张三（原告）", ["甲方:张三（原告）", "甲方:张三(原告)", "甲方：张三（原告）"]]
])("%j is also looked for as %j", (query, written) => {
  expect(inBothWidths(query)).toEqual(written)
})
