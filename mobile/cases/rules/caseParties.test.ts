import { expect, it } from "vitest"
import { caseCourtNumberModel, caseCrumbModel, caseDetailTopBarTitle, caseParties } from "./caseParties"

const overview = (parties: object, given: object = {}) => ({
  title: " 借款案 ",
  matterType: "litigation",
  causeOfAction: null,
  parties: { mine: "周某", opposing: "贺某", role: null, roleLabel: null, ...parties },
  ...given
})

it.each([
  [{ roleLabel: "原告" }, "周某 诉 贺某", "周某（我方 · 原告） 贺某（被告）"],
  [{ roleLabel: "被告" }, "贺某 诉 周某", "贺某（原告） 周某（我方 · 被告）"],
  [{ roleLabel: "被执行人" }, "贺某 诉 周某", "贺某（申请执行人） 周某（我方 · 被执行人）"],
  [{ roleLabel: "再审被申请人" }, "贺某 诉 周某", "贺某（再审申请人） 周某（我方 · 再审被申请人）"],
  [{ roleLabel: "上诉人（一审被告）" }, "周某 诉 贺某", "周某（我方 · 上诉人（一审被告）） 贺某（被上诉人）"],
  [{ roleLabel: "第三人", role: "third_party" }, "借款案", ""],
  [{ roleLabel: "反诉被告", role: "defendant" }, "借款案", ""],
  [{ roleLabel: "一审被告" }, "借款案", ""],
  [{ roleLabel: "被告人", role: "defendant" }, "借款案", ""],
  [{ roleLabel: "上诉人（原审被告人）", opposing: "某检察院" }, "借款案", ""],
  [{ roleLabel: "其他", role: "defendant" }, "贺某 诉 周某", "贺某（原告方） 周某（我方）"],
  [{}, "周某 诉 贺某", "周某（我方） 贺某（null）"],
  [{ role: "third_party" }, "借款案", ""],
  [{ opposing: " " }, "借款案", "周某（我方）"],
  [{ mine: null }, "借款案", "贺某（null）"],
  [{ mine: null, opposing: null }, "借款案", ""]
])("names whoever brought the case first: %j", (parties, title, named) => {
  const given = overview(parties)
  expect(caseDetailTopBarTitle(given)).toBe(title)
  expect(
    caseParties(given)
      .map(({ badge, name }) => `${name}（${badge}）`)
      .join(" ")
  ).toBe(named)
})

it("names nobody in a matter that nobody fights over", () => {
  const advice = overview({}, { matterType: "non_litigation", causeOfAction: "法律顾问" })
  expect(caseDetailTopBarTitle(advice)).toBe("借款案")
  expect(caseCrumbModel(advice)).toEqual({ badge: "顾", text: "非诉" })
})

it.each([
  ["某法院", "（2026）1号", "某法院 · （2026）1号", "（2026）1号"],
  ["某法院", " ", "某法院", null],
  [null, "（2026）1号", "（2026）1号", "（2026）1号"]
])("%j and %j stand in one line", (court, caseNumber, text, copyValue) => {
  expect(caseCourtNumberModel({ court, caseNumber })).toEqual({ text, copyValue })
})
