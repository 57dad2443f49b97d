import { expect, it } from "vitest"
import { buildThreadMenuActions } from "./threadMenu"

const ALL = { version: 1, rename: true, addToProject: true, retry: true, delete: true } as const
const AT_REST = { capability: ALL, isWorkbench: true, running: false, pinned: false }

it.each([
  ["all that the computer can do", {}, "share rename add-to-project files delete"],
  ["nothing that an older one cannot", { capability: undefined }, "share files"],
  ["no case for what belongs to one", { isWorkbench: false }, "share rename files delete"],
  ["to put it away", { archiveSupported: true }, "share rename add-to-project files archive delete"],
  ["a pinned one stays", { pinned: true }, "share rename add-to-project files"]
])("offers %s", (_, change, ids) => {
  const actions = buildThreadMenuActions({ ...AT_REST, ...change })
  expect(actions.map(({ id }) => id).join(" ")).toBe(ids)
})

it("says why a conversation cannot move while the agent works in it", () => {
  const actions = buildThreadMenuActions({ ...AT_REST, running: true })
  expect(actions.filter(({ disabled }) => disabled)).toMatchObject([
    { id: "add-to-project", subtitle: "运行中不可加入" }
  ])
})
