import { expect, it } from "vitest"
import {
  resolveFileSelectionNavigationAction,
  resolveThreadSelectionNavigationAction
} from "./splitSelection"

it.each([
  ["/", "push"],
  ["/threads/e1/t1", "set-params"],
  ["/threads/e1/t1/", "set-params"],
  ["/threads/e1/t1/files", "replace"],
  ["/cases", "replace"]
])("beside %s a chosen conversation is opened with %s", (pathname, action) => {
  expect(resolveThreadSelectionNavigationAction({ usesSplitView: true, pathname })).toBe(action)
  expect(resolveThreadSelectionNavigationAction({ usesSplitView: false, pathname })).toBe("push")
})

it.each([
  [true, "replace"],
  [false, "push"]
])("with the folder beside it (%s) a chosen file is opened with %s", (hasPersistentFileInspector, action) => {
  expect(resolveFileSelectionNavigationAction({ hasPersistentFileInspector })).toBe(action)
})
