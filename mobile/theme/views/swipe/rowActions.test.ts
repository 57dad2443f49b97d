import { expect, it, vi } from "vitest"
import { offeredBy, rowActions } from "./rowActions"
import type { SwipePlan } from "./swipeRules"

it("a screen reader lists what a swipe uncovers, and does it only if it can still be done", () => {
  const done = vi.fn()
  const planOf = (...labels: ReadonlyArray<string>): SwipePlan =>
    labels.map((label) => ({ label, accessibilityLabel: label, icon: "clock", onPress: () => done(label) }))
  let plan = planOf("收起", "暂停")
  const { accessibilityActions, onAccessibilityAction } = rowActions(offeredBy(plan), () => plan)
  expect(accessibilityActions?.map(({ label }) => label)).toEqual(["收起", "暂停"])

  plan = planOf("取消收起", "暂停")
  for (const { name } of accessibilityActions!) {
    onAccessibilityAction?.({ nativeEvent: { actionName: name } } as never)
  }
  expect(done.mock.calls).toEqual([["暂停"]])
})
