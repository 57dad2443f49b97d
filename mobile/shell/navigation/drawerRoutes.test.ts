import { expect, it } from "vitest"
import { workspaceRouteNameFromPath } from "./drawerRoutes"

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
