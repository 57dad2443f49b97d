import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraWorkbenchEvent, VeskoraWorkbenchTask } from "@quarnix/contracts/product/workbenchMethods"
import { collectWorkbenchItems, type WorkbenchItem, type WorkbenchSource } from "./workbenchItems"

/** Today's date in tests, a Wednesday. */
export const today = "2026-05-13"

export const eventFixture = (
  startsAt: string,
  kind: string,
  more: Partial<VeskoraWorkbenchEvent> = {}
): VeskoraWorkbenchEvent => {
  const title = more.title ?? `${kind} ${startsAt}`
  return { key: title, eventId: title, title, kind, startsAt, ...more }
}

export const taskFixture = (
  dueOn: string | null,
  more: Partial<VeskoraWorkbenchTask> = {}
): VeskoraWorkbenchTask => {
  const title = more.title ?? `task ${dueOn}`
  return { taskId: title, projectId: "case", title, dueOn, status: "open", ...more }
}

export type Entry = VeskoraWorkbenchEvent | VeskoraWorkbenchTask

/** A connected computer with these events and to-dos. */
export const sourceFixture = (
  entries: ReadonlyArray<Entry>,
  more: Partial<WorkbenchSource> = {}
): WorkbenchSource => ({
  environmentId: EnvironmentId.make("office"),
  label: "办公室电脑",
  online: true,
  offlineWriteSupported: false,
  snapshot: {
    events: entries.filter((entry) => "eventId" in entry),
    tasks: entries.filter((entry) => "taskId" in entry)
  },
  toBeMade: [],
  ...more
})

export const itemsOf = (...entries: ReadonlyArray<Entry>): ReadonlyArray<WorkbenchItem> =>
  collectWorkbenchItems([sourceFixture(entries)], today)

export const titlesOf = (items: ReadonlyArray<WorkbenchItem>): ReadonlyArray<string> =>
  items.map(({ title }) => title)
