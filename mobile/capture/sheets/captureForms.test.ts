import { expect, it } from "vitest"
import { chosenStart, NEW_EVENT, NEW_TODO, todoDue, withTodoDue } from "./captureForms"

it("is due on the day that was meant, also when the form is sent on another", () => {
  const due = (["today", "tomorrow", "pick", "none"] as const).map((choice) => {
    const form = withTodoDue(NEW_TODO, choice, "2028-02-28")
    return [form.dueOn, ...["2028-02-28", "2028-02-29", "2028-03-01"].map((today) => todoDue(form, today))]
  })
  expect(due).toEqual([
    ["2028-02-28", "today", "pick", "pick"],
    ["2028-02-29", "tomorrow", "today", "pick"],
    ["2028-02-28", "pick", "pick", "pick"],
    [null, "none", "none", "none"]
  ])
})

it("an hour that was left there days ago is one of today", () => {
  const found = { ...NEW_EVENT, when: { date: "2028-02-28", time: "15:00" } }
  const now = { date: "2028-03-02", time: "15:00" }
  expect(chosenStart({ ...found, text: "会见" }, found, now.date)).toEqual(now)
  const chosen = { ...found, when: { ...found.when } }
  expect(chosenStart(chosen, found, now.date)).toEqual(found.when)
})
