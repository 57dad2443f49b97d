import type { ScopedProject, ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { expect, it } from "vitest"
import { groupConversations } from "./conversationGroups"

const thread = (id: string, projectId: string, latestUserMessageAt: string | null, more: object = {}) =>
  ({
    id,
    projectId,
    environmentId: "office",
    archivedAt: null,
    latestUserMessageAt,
    updatedAt: "2026-01-01T00:00:00.000Z",
    ...more
  }) as ScopedThreadShell
const project = (id: string, title: string) => ({ id, title, environmentId: "office" }) as ScopedProject

const projects = [project("p", "张某诉李某"), project("q", "王某离婚案")]

const brief = (items: ReturnType<typeof groupConversations>) =>
  items.map((item) => (item.type === "case" ? item.title : item.thread.id))

it("puts the case with the latest word first, and its conversations by their time", () => {
  const items = groupConversations(
    [
      thread("old", "p", "2026-02-01T00:00:00.000Z"),
      thread("gone", "q", "2026-09-01T00:00:00.000Z", { archivedAt: "2026-09-02T00:00:00.000Z" }),
      thread("untouched", "q", null),
      thread("new", "p", "2026-03-01T00:00:00.000Z")
    ],
    projects
  )
  expect(brief(items)).toEqual(["张某诉李某", "new", "old", "王某离婚案", "untouched"])
})

it("keeps the lines that did not change", () => {
  const [a, b] = [thread("a", "p", "2026-03-01T00:00:00.000Z"), thread("b", "p", "2026-02-01T00:00:00.000Z")]
  const before = groupConversations([a, b], projects)
  const after = groupConversations([{ ...a }, b], projects)
  expect(after.map((item, index) => item === before[index])).toEqual([true, false, true])
})

it.each([
  ["writes", { title: "新标题" }],
  ["is asked something", { latestUserMessageAt: "2026-04-01T00:00:00.000Z" }],
  ["goes to another case", { projectId: "q" }],
  ["is archived", { archivedAt: "2026-04-01T00:00:00.000Z" }]
])("stands where it belongs after a conversation %s", (_, change) => {
  const threads = ["a", "b", "c"].map((id, month) => thread(id, "p", `2026-0${3 - month}-01T00:00:00.000Z`))
  groupConversations(threads, projects)
  const changed = threads.with(1, { ...threads[1]!, ...change } as ScopedThreadShell)
  // Another list of cases makes it begin anew.
  expect(groupConversations(changed, projects)).toEqual(groupConversations(changed, [...projects]))
})
