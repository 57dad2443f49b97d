import { expect, it } from "vitest"
import { eventFormAt, NEW_EVENT, NEW_TODO, todoDue, todoFormAt, withTodoDue } from "./captureForms"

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

it("a date or a to-do that was left without a title is not begun with on another day", () => {
  const [then, now] = ["2028-02-28", "2028-03-02"]
  const noon = Date.parse(`${now}T12:00`)
  const picked = { environmentId: "office", projectId: "shen", title: "沈采薇", badge: null }
  const event = { ...NEW_EVENT, picked, place: "第三审判庭", when: { date: "2028-03-15", time: "15:00" } }
  const left = { ...event, touchedOn: then }
  expect(eventFormAt(noon, left)).toEqual(NEW_EVENT)
  const titled = { ...left, text: "开庭" }
  const ofToday = { ...event, touchedOn: now }
  expect([titled, ofToday].map((form) => eventFormAt(noon, form))).toEqual([titled, ofToday])
  const todo = { ...withTodoDue(NEW_TODO, "today", then), picked }
  expect(todoFormAt(noon, todo)).toEqual(NEW_TODO)
  expect(todoFormAt(noon, { ...todo, text: "交证据" }).dueOn).toBe(then)
})

it("what was chosen just before midnight is still there when the title is typed after it", () => {
  const form = { ...NEW_EVENT, place: "第三审判庭", touchedOn: "2028-02-28" }
  const shownAt = (time: string) => eventFormAt(Date.parse(time), form)
  expect(shownAt("2028-02-29T00:01")).toBe(form)
  expect(shownAt("2028-02-29T08:00")).toBe(NEW_EVENT)
})
