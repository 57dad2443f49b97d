import { expect, it } from "vitest"
import { paidPer, parseCnyToCents } from "./cents"
import { sanitizeNumberInput } from "./numberText"
import { type NumberUnit, requiredNumber } from "./sceneInput"

it.each([
  ["１２.．５。３", false, "12.53"],
  ["１２，３４５．６", true, "12,345.6"],
  ["¥1,234.5", true, "1,234.5"],
  ["¥1,234.5", false, "1,234.5"],
  ["-5", false, "5"],
  ["0x10", false, "0x10"],
  ["标的额 3．5 万元", true, "3.5 万元"],
  ["5万", false, "5万"],
  ["年薪20万", true, "年20万"],
  ["月利率1.5%", false, "月1.5%"],
  // Copied from a PDF file.
  ["\u2f49利率1.5%", false, "月1.5%"],
  ["每人每天100元", true, "每天100元"],
  ["月均加班36小时", false, "每月36小时"],
  ["", true, ""]
])("a number field keeps of %j (money: %s) %j", (text, isMoney, kept) => {
  expect(sanitizeNumberInput(text, isMoney)).toBe(kept)
})

it.each([
  ["标的额50万元", 500_000],
  ["人民币伍拾万元整（¥500,000.00）", 500_000],
  ["人民币（大写）伍拾万元整（小写）¥500000.00", 500_000],
  ["50万元（大写：伍拾万元整）", 500_000],
  ["人民币500,000元（大写：人民币伍拾万元整）", 500_000],
  ["人民币伍拾万圆正（¥500,000.00 元）", 500_000],
  ["伍拾万元整（3年期）", null],
  ["叁万5000元", null],
  ["50（万元）", 500_000],
  ["月工资：8000元", 8000],
  ["应发工资（元）：8,500.00", 8500],
  ["5，000元，", 5000],
  ["2.5万元/年", 25_000],
  ["30W", 300_000],
  ["３０ｗ", 300_000],
  ["月薪15k", 15_000],
  ["－5000", 5000],
  ["RMB 5,000", 5000],
  ["￥5000人民币", 5000],
  ["加班费500元", 500],
  ["5000元加班费", 5000],
  ["3.5 万元人民币（税前）", 35_000],
  ["\u200b5000元", 5000],
  ["100万美元", null],
  ["HK＄500", null],
  ["USD 500", null],
  ["€500", null],
  ["50万加币", null],
  ["1.5M", null],
  // Two numbers must not be read as one amount, and a part that is written in words must not get lost.
  ["本金5000元，利息300元", null],
  ["5000元（5千元）", null],
  ["2023年借款50万元", null],
  ["第1笔50万元", null],
  ["10万（已还5000）", null],
  ["2套680万元", null],
  ["5万至8千元", null],
  ["3000-4000", null],
  ["3000 4000", null],
  ["3000扣1000", null],
  ["工资5000奖金1000", null],
  ["伍拾万元整，已还3000", null],
  ["5千伍佰元", null],
  ["10万的5%", null],
  ["50余万元", null],
  ["12000*3", null],
  ["３０００＋４０００", null],
  ["3000\t4000", null],
  ["三万5", null],
  ["3万五", null],
  ["五十万元", null],
  ["12元5角", null]
])("%s, pasted into a money field, is %s yuan", (text, yuan) => {
  const read = () => parseCnyToCents(sanitizeNumberInput(text, true))
  if (yuan === null) expect(read).toThrow("CNY amount is invalid")
  else expect(read()).toBe(yuan * 100)
})

it.each<[text: string, unit: NumberUnit, value: number | null]>([
  ["12个月", "月", 12],
  ["１５．４％", "年%", 15.4],
  ["15.4%/年", "年%", 15.4],
  ["1,200天", "天", 1200],
  ["30日", "天", 30],
  ["4倍LPR", "倍", 4],
  ["1年6个月", "月", null],
  ["3个半月", "月", null],
  ["30-60天", "天", null],
  ["1/2", "天", null],
  ["1,5", "天", null],
  ["十二", "天", null],
  // Ninety days are not ninety months.
  ["90天", "月", null],
  ["1年", "月", null],
  ["2个月", "天", null],
  ["6个月", "岁", null],
  ["3天", "时", null],
  ["1.5%/月", "年%", null],
  ["月利率1.5%", "年%", null],
  ["年利率15.4%", "年%", 15.4],
  ["24%36", "年%", null],
  // In a contract 0.05% a day are 5 for this field.
  ["0.05%", "日‱", null],
  ["万分之5", "日‱", 5],
  ["万分之5", "年%", null],
  ["1‰", "日‱", null],
  ["LPR的4倍", "年%", null],
  ["8级", "%", null],
  ["6成", "%", null],
  ["35周岁", "岁", 35],
  ["30分钟", "时", null],
  ["10小时/周", "时", null],
  ["每天加班2小时", "时", null],
  ["每晚3小时", "时", null],
  ["月均36小时", "时", null],
  ["休息日加班16小时", "时", 16],
  ["工作日加班36h", "时", 36],
  ["每年5天", "天", null],
  ["每年12%", "年%", 12],
  ["每日万分之5", "日‱", 5]
])("%s, pasted into a field that counts in %s, is %s", (text, unit, value) => {
  const read = () => requiredNumber(sanitizeNumberInput(text, false), "天数", unit)
  if (value === null) expect(read).toThrow("天数格式不正确")
  else expect(read()).toBe(value)
})

it.each([
  ["月工资8000元", "月"],
  ["8000元/月（税前）", "月"],
  ["年薪20万", "年"],
  ["日工资300元", "日"],
  ["300元/天", "日"],
  ["周薪2000元", null],
  ["30元/小时", null],
  ["每小时30元", null],
  ["9000元/季度", null]
])("%s is an amount of a %s, and of no other time", (text, own) => {
  const kept = sanitizeNumberInput(text, true)
  for (const period of ["年", "月", "日"] as const) {
    if (period === own) expect(parseCnyToCents(paidPer(period, kept))).toBeGreaterThan(0)
    else expect(() => paidPer(period, kept)).toThrow(`不是每${period}的金额`)
  }
})

/** What a field holds after `keys` were typed one by one. Each key applies the rule to the whole text. */
const typeInto = (text: string, place: number, keys: string, isMoney: boolean): string => {
  let [held, cursor] = [text, place]
  for (const key of keys) {
    const before = held.slice(0, cursor) + key
    held = sanitizeNumberInput(before + held.slice(cursor), isMoney)
    cursor = sanitizeNumberInput(before, isMoney).length
  }
  return held
}

it("holds the same whether a text is typed or pasted, up to any key and in any place", () => {
  const texts = [
    "5万2000",
    "3万5",
    "标的额1亿2,000万元",
    "１２，３４５．６７",
    "1.2.3元4。5",
    "-3k-4w*2",
    "第1笔月5元3年",
    "年每月日均每晚3小时",
    "伍拾万元整（¥500,000.00）"
  ]
  for (const isMoney of [true, false]) {
    for (const held of ["", "1,234.5", "5万2000"].map((text) => sanitizeNumberInput(text, isMoney))) {
      for (const keys of texts.flatMap((text) => [...text].map((_, end) => text.slice(0, end + 1)))) {
        for (let place = 0; place <= held.length; place += 1) {
          const pasted = sanitizeNumberInput(held.slice(0, place) + keys + held.slice(place), isMoney)
          expect(typeInto(held, place, keys, isMoney), `${keys} at ${place} of ${held}`).toBe(pasted)
        }
      }
    }
  }
})
