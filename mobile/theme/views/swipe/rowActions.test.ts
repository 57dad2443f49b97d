import { expect, it, vi } from "vitest"
import { rowActions } from "./rowActions"
import type { SwipeAction } from "./swipeRules"

it("a screen reader lists what a swipe uncovers, and does what that is by then", () => {
  const archive = vi.fn()
  const action = (label: string): SwipeAction => ({
    label,
    accessibilityLabel: label,
    icon: "clock",
    onPress: () => archive(label)
  })
  let plan = { primary: null as SwipeAction | null, secondary: action("暂停") }
  const { accessibilityActions, onAccessibilityAction } = rowActions(() => plan)
  expect(accessibilityActions).toEqual([{ name: "secondary", label: "暂停" }])

  plan = { ...plan, secondary: action("唤醒") }
  const chosen = (actionName: string) => ({ nativeEvent: { actionName } }) as never
  onAccessibilityAction?.(chosen("primary"))
  onAccessibilityAction?.(chosen("secondary"))
  expect(archive.mock.calls).toEqual([["唤醒"]])
})
