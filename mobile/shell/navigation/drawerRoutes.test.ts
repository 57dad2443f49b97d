import { expect, it } from "vitest"
import {
  isPlaceOfDrawer,
  resolveThreadRoutePresentation,
  resolveThreadSelectionInstruction,
  resolveThreadsInstruction,
  workspaceRouteNameFromPath
} from "./drawerRoutes"

it.each([
  ["", "Home"],
  ["/", "Home"],
  ["/chat/", "Home"],
  ["/?tab=cases", ""],
  ["/computer/", "Computer"],
  ["computer", ""],
  ["/conversations", "Threads"],
  ["/quick/", "QuickChats"],
  ["/quick/c1/", "QuickChat"],
  ["/quick/c1/more", ""],
  ["/cases", "Cases"],
  ["/cases/e", ""],
  ["/cases/e/p/files", "CaseThreads"],
  ["/threads/e/t/", "Thread"],
  ["/threads/e/t/files", ""]
])("the path %j belongs to %j", (path, route) => {
  expect(workspaceRouteNameFromPath(path)).toBe(route)
})

const chosen = { environmentId: "office", threadId: "t1" }

it.each([
  ["Home", "drawer", "navigate", chosen],
  ["CaseThreads", "drawer", "navigate", chosen],
  ["Thread", "drawer", "replace", chosen],
  ["Threads", "drawer", "replace", chosen],
  ["Threads", "list", "push", { ...chosen, from: "list" }]
] as const)(
  "on %s a conversation that was chosen in the %s is opened with %s",
  (name, source, type, params) => {
    expect(resolveThreadSelectionInstruction(name, chosen, source)).toEqual({ type, route: "Thread", params })
  }
)

it.each([
  ["Home", "navigate"],
  ["CaseThreads", "replace"]
])("from %s one comes to the conversations of the computer with %s", (name, type) => {
  expect(resolveThreadsInstruction(name)).toMatchObject({ type, route: "Computer" })
})

const page = { usesSplitView: false, hasPreviousPage: false }

it.each([
  ["opened from the drawer", page, [true, false, false]],
  ["opened from a list", { ...page, from: "list", hasPreviousPage: true }, [false, true, true]],
  ["below the files that it is about", { ...page, hasReturnHandler: true }, [false, false, true]],
  ["beside the list", { ...page, usesSplitView: true }, [false, true, false]]
])("a conversation %s", (_, given, [isNarrowThread, gestureEnabled, headerBackVisible]) => {
  expect(resolveThreadRoutePresentation(given)).toEqual({ isNarrowThread, gestureEnabled, headerBackVisible })
})

it.each([
  ["Home", undefined, "MainTabs", true],
  ["Home", undefined, "CaseThreads", false],
  ["QuickChat", { conversationId: "c" }, "QuickChats", true],
  ["QuickChat", { conversationId: "c", fromList: true }, "QuickChats", false],
  ["Thread", chosen, "MainTabs", true],
  ["Thread", { ...chosen, from: "list" }, "MainTabs", false],
  ["ThreadFiles", chosen, "Thread", false]
])("%s with %o over %s leads to the drawer: %s", (name, params, below, expected) => {
  expect(isPlaceOfDrawer({ name, params }, { below, usesSplitView: false })).toBe(expected)
})
