import { expect, it } from "vitest"
import { assistantCardView } from "./assistantCardView"
import { noticeGroup, noticeItem } from "./noticeGroup"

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

it("a notice says on which earlier day it counted the days", () => {
  const card = {
    id: "c",
    version: 1,
    status: "pending",
    class: "info",
    kind: "deadline_warning",
    headline: [{ text: "举证期限还有两天届满" }],
    createdAt: "2026-12-25T17:00"
  }
  const detailOn = (day: number) =>
    noticeItem(assistantCardView(card, new Date(2026, 11, day, 9).getTime()), {
      onFocusProject: undefined,
      onDismiss: undefined
    }).detail
  expect([detailOn(25), detailOn(28)]).toEqual([null, "12 月 25 日提醒"])
})

it("one danger among them colours all", () => {
  const mixed = [notice("a", null, "期限预警", "danger"), notice("b", null)]
  expect(noticeGroup(mixed, false)).toMatchObject({ badge: "助理提醒", isDanger: true, newestTitle: "b" })
})
