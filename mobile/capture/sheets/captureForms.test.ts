import { expect, it } from "vitest"
import { eventFormOn, NEW_EVENT, NEW_TODO, todoDue, todoFormOn, withTodoDue } from "./captureForms"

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

it("an hour or a day that was left there days ago, and not for what, is one of today", () => {
  const [then, now] = ["2028-02-28", "2028-03-02"]
  const left = { ...NEW_EVENT, when: { date: then, time: "15:00" }, touchedOn: then }
  const dayOf = (more: Partial<typeof left>) => eventFormOn(now, { ...left, ...more }).when?.date
  expect([dayOf({}), dayOf({ text: "会见" }), dayOf({ touchedOn: now })]).toEqual([now, then, then])
  const todo = withTodoDue(NEW_TODO, "today", then)
  expect(todoFormOn(now, todo).dueOn).toBe(now)
  expect(todoFormOn(now, { ...todo, text: "交证据" }).dueOn).toBe(then)
})
