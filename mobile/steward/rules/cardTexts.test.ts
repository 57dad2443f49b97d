import { expect, it } from "vitest"
import { cleanStewardCardTitle } from "./cardTitle"
import { compactReceiptSettledLabel } from "./receiptLabel"
import { withWholeCounts, withWholeNumbers } from "./wholeNumbers"

it.each([
  ["拟加日程：周三下午开庭，待您确认。", "周三下午开庭"],
  ["  拟建档: 买卖合同纠纷 ", "买卖合同纠纷"],
  ["拟加日程周三开庭", "拟加日程周三开庭"],
  ["拟新建任务：整理证据目录，待您确认，明天前", "整理证据目录，待您确认，明天前"],
  ["拟取消日程：周一开庭，待确认", "取消日程：周一开庭"],
  ["拟请款：", "拟请款："]
])("the title %s", (title, expected) => expect(cleanStewardCardTitle(title)).toBe(expected))

it.each([
  ["民事起诉状草稿", "已生成 民事起诉状草稿 第二版", "已生成"],
  ["答辩意见", "已写入 代理意见第三稿.DOCX", "已写入"],
  ["开庭提醒", "已登记开庭时间到日程表并提醒", "已登记开庭时间到日程表并提醒"],
  ["发送给贺临川的催款函", "已发送给贺临川，但被退回", "已发送给贺临川，但被退回"],
  ["发送给贺临川的催款函", "已发送给贺临川但是被退回", "已发送给贺临川但是被退回"],
  ["登记回款：周砚秋", "已登记回款：周砚秋 3 万元，尚欠 2 万元", "已登记回款：周砚秋 3 万元，尚欠 2 万元"],
  ["更新开庭时间", "已更新开庭时间为1月5日10:00", "已更新开庭时间为1月5日10:00"],
  ["催款函", "已生成两份，缺原件的是 催款函.docx", "已生成两份，缺原件的是 催款函.docx"],
  ["", "已生成 民事起诉状草稿 第二版", "已生成 民事起诉状草稿 第二版"]
])("what came of %s", (title, label, expected) => {
  expect(compactReceiptSettledLabel(title, label)).toBe(expected)
})

it("numbers stay with their ranges and units", () => {
  expect(withWholeNumbers("3–5 天，1-2-3，30\n日，第 4 章")).toBe(
    "3\u2060–\u20605\u00A0天，1\u2060-\u20602-3，30\u00A0日，第 4 章"
  )
  expect(withWholeNumbers("下次 12月25日，1 月 7 日前")).toBe(
    "下次 12\u2060月\u206025\u2060日，1\u00A0月\u00A07\u00A0日前"
  )
})

it.each([
  ["请在 3-5 天内补交 12份材料", "请在 3\u2060-\u20605\u00A0天内补交 12\u2060份材料"],
  ["15日内，2 年", "15\u2060日内，2\u00A0年"],
  ["2026年3月5日，2026-03-05", "2026年3月5日，2026-03-05"],
  ["（2026）云0106民初2217号，50万元，第12条", "（2026）云0106民初2217号，50万元，第12条"]
])("%s can be copied", (text, drawn) => {
  expect(withWholeCounts(text)).toBe(drawn)
})
