import { expect, it } from "vitest"
import { NEW_TODO, todoDue, withTodoDue } from "./captureForms"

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
