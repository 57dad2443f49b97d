import { expect, it } from "vitest"
import { resolveThreadRoutePresentation, resolveThreadSelectionInstruction } from "./threadRoute"

it.each([
  ["Threads", "drawer", "replace"],
  ["Thread", "drawer", "replace"],
  ["CaseThreads", "drawer", "navigate"],
  ["Thread", "list", "push"]
] as const)("on %s, a conversation chosen in the %s is opened with %s", (route, source, type) => {
  const thread = { environmentId: "e", threadId: "t" }
  expect(resolveThreadSelectionInstruction(route, thread, source)).toEqual({
    type,
    route: "Thread",
    params: source === "list" ? { ...thread, from: "list" } : thread
  })
})

it.each([
  ["from the drawer", { usesSplitView: false }, "drawer button"],
  ["from a list", { usesSplitView: false, from: "list", hasPreviousPage: true }, "back swipe"],
  ["within another screen", { usesSplitView: false, hasReturnHandler: true }, "back"],
  ["beside its list", { usesSplitView: true }, "swipe"]
])("a conversation opened %s has its way out", (_, given, expected) => {
  const { gestureEnabled, headerBackVisible, isNarrowThread } = resolveThreadRoutePresentation(given)
  const shown = [isNarrowThread && "drawer button", headerBackVisible && "back", gestureEnabled && "swipe"]
  expect(shown.filter(Boolean).join(" ")).toBe(expected)
})
