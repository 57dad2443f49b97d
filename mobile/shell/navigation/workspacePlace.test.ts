import { expect, it } from "vitest"
import { workspacePlace } from "./workspacePlace"

const route = (name: string, params?: object) => ({ name, params })
const thread = route("Thread", { environmentId: "e1", threadId: "民事 1", from: "list" })

it.each([
  [[route("MainTabs", { tab: "cases" })], "/", false],
  [[route("MainTabs"), route("Home")], "/", false],
  [[route("Home"), thread], "/threads/e1/%E6%B0%91%E4%BA%8B%201", false],
  [[route("Home"), thread, route("SettingsSheet")], "/threads/e1/%E6%B0%91%E4%BA%8B%201", true],
  [[thread, route("ThreadFiles", thread.params)], "/threads/e1/%E6%B0%91%E4%BA%8B%201/files", false],
  [[route("Steward")], "/steward", true]
])("%j is the place %s (covered: %s)", (routes, pathname, overlayActive) => {
  expect(workspacePlace({ index: routes.length - 1, routes })).toMatchObject({ pathname, overlayActive })
})
