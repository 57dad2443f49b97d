import { expect, it } from "vitest"
import { parseChineseNumber, resolveDeadlineDate } from "./deadlineDate"

it.each([
  ["十", 10],
  ["二十五", 25],
  ["一百零五", 105],
  ["三千二百", 3200],
  ["015", 15],
  ["两", 2],
  ["1十", null],
  ["三五", null],
  ["", null]
])("%s is the number %s", (text, expected) => {
  expect(parseChineseNumber(text)).toBe(expected)
})

it.each([
  // Periods count from today, or from the date that the words name.
  ["收到判决书之日起十五日内", "2026-02-15"],
  ["一审判决后 10 日审查，自送达起15日", "2026-02-15"],
  ["两个月内", "2026-03-31"],
  ["1个月", "2026-02-28"],
  ["二年", "2028-01-31"],
  ["二十个工作日内", "2026-02-20"],
  ["一周内", "2026-02-07"],
  ["自2026年3月1日起十五日内", "2026-03-16"],
  ["自二〇二六年三月一日收到裁定之日起三十日内", "2026-03-31"],
  // Dates stand for themselves, with or without a word for "before".
  ["2026年3月15日", "2026-03-15"],
  ["2026年 3月15 日之前提交", "2026-03-15"],
  ["三月十五日开庭", "2026-03-15"],
  ["2026-3-5前", "2026-03-05"],
  ["12月31日前", "2025-12-31"],
  ["3月1日立案，3月15日前举证", "2026-03-15"],
  ["收到起15日内，即2026年2月13日届满", "2026-02-13"],
  ["3月底前提交", "2026-03-31"],
  ["二月末", "2026-02-28"],
  ["2028年2月底前", "2028-02-29"],
  ["2026年底前", "2026-12-31"],
  // Rather no date than a wrong one.
  ["2月30日前", null],
  ["13月底前", null],
  ["月底前", null],
  ["本月15日", null],
  ["15日前", null],
  ["开庭前三日", null],
  ["1十日内", null],
  ["尽快", null]
])("on 31 January 2026 %s means %s", (phrase, expected) => {
  expect(resolveDeadlineDate(phrase, new Date(2026, 0, 31, 23, 30))).toBe(expected)
})

it.each([
  ["12月31日前", new Date(2027, 0, 2), "2026-12-31"],
  ["12月31日前", new Date(2027, 4, 20), "2027-12-31"],
  ["1月15日前", new Date(2026, 11, 20), "2027-01-15"],
  ["3月1日前", new Date(2026, 4, 20), "2026-03-01"],
  ["2月29日前", new Date(2027, 11, 20), "2028-02-29"]
])("%s, read on %s, means %s", (phrase, now, expected) => {
  expect(resolveDeadlineDate(phrase, now)).toBe(expected)
})
