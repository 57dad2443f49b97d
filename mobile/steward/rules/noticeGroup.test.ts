import { expect, it } from "vitest"
import { noticeGroup } from "./noticeGroup"

const notice = (id: string, caseTitle: string | null, badge = "有个发现", tone = "neutral") => ({
  id,
  badge,
  tone,
  title: id,
  detail: null,
  caseTitle
})

const cases = (...titles: ReadonlyArray<string | null>) =>
  titles.map((title, index) => notice(`${index}`, title))

/** Each row with the case that stands above it. */
const rows = ({ rows: shown }: ReturnType<typeof noticeGroup>) =>
  shown.map(({ caseTitle, item }) => `${item.id}${caseTitle === null ? "" : ` ${caseTitle}`}`)

it("shows the latest three, and then all", () => {
  const five = cases("甲", "甲", "甲", "甲", "甲")
  const few = noticeGroup(five, false)
  expect([rows(few), few.hidden, few.canFold, few.caseTitle]).toEqual([["4", "3", "2"], 2, false, "甲"])
  expect(noticeGroup(five, true)).toMatchObject({ hidden: 0, canFold: true })
})

it("names a case where it begins", () => {
  expect(rows(noticeGroup(cases(null, "甲", " 乙", "乙 "), true))).toEqual(["3 乙", "2", "1 甲", "0"])
})

it("one danger among them colours all", () => {
  const mixed = [notice("a", null, "期限预警", "danger"), notice("b", null)]
  expect(noticeGroup(mixed, false)).toMatchObject({ badge: "助理提醒", isDanger: true, newestTitle: "b" })
})
