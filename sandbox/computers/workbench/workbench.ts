import {
  type VeskoraWorkbenchEvent,
  VeskoraWorkbenchSnapshot,
  type VeskoraWorkbenchTask
} from "@quarnix/contracts/product/workbenchMethods"
import { randomUUID } from "node:crypto"
import type { Computer } from "../computer.ts"
import { Refused } from "../refusal.ts"

const NAME = "workbench"

export const localDay = (at: number) => new Date(at).toLocaleDateString("sv-SE")

export interface NewTask {
  readonly projectId: string
  readonly title: string
  readonly dueOn: string | null
}

interface NewEvent {
  readonly title: string
  readonly kind: string
  readonly projectId: string | null
  readonly date: string
  readonly time: string | null
  readonly location: string
}

/** The dates and to-dos that the lawyer keeps on one computer. */
export class Workbench {
  readonly #computer: Pick<Computer, "documents" | "orchestration">

  constructor(computer: Pick<Computer, "documents" | "orchestration">) {
    this.#computer = computer
  }

  snapshot(): VeskoraWorkbenchSnapshot {
    const { events, tasks } = this.#read()
    const now = Date.now()
    return { today: localDay(now), generatedAt: new Date(now).toISOString(), events, tasks }
  }

  write(events: ReadonlyArray<VeskoraWorkbenchEvent>, tasks: ReadonlyArray<VeskoraWorkbenchTask>): void {
    this.#computer.documents.write(NAME, VeskoraWorkbenchSnapshot, { events, tasks })
  }

  completeTask(taskId: string, completed: boolean): void {
    const { events, tasks } = this.#read()
    if (!tasks.some((task) => task.taskId === taskId)) throw new Refused("这项待办已经不在了。")
    const status = completed ? "done" : "open"
    this.write(
      events,
      tasks.map((task) => (task.taskId === taskId ? { ...task, status } : task))
    )
  }

  completeEvent(eventId: string, completed: boolean): string | null {
    const { events, tasks } = this.#read()
    if (!events.some((event) => event.eventId === eventId)) throw new Refused("这条日程已经不在了。")
    const completedAt = completed ? new Date().toISOString() : null
    this.write(
      events.map((event) => (event.eventId === eventId ? { ...event, completedAt } : event)),
      tasks
    )
    return completedAt
  }

  createTask({ dueOn, projectId, title }: NewTask): string {
    const { events, tasks } = this.#read()
    const taskId = randomUUID()
    const task = { taskId, projectId, projectTitle: this.#titleOf(projectId), title, dueOn, status: "open" }
    this.write(events, [...tasks, task])
    return taskId
  }

  createEvent({ date, kind, location, projectId, time, title }: NewEvent): string {
    const { events, tasks } = this.#read()
    const eventId = randomUUID()
    const event: VeskoraWorkbenchEvent = {
      key: eventId,
      eventId,
      title,
      kind,
      projectId,
      startsAt: time === null ? date : `${date}T${time}`,
      allDay: time === null,
      ...(location !== "" && { location }),
      ...(projectId !== null && { projectTitle: this.#titleOf(projectId) })
    }
    this.write([...events, event], tasks)
    return eventId
  }

  #titleOf(projectId: string): string {
    const project = this.#computer.orchestration.projects.get(projectId)
    if (project === undefined) throw new Refused("这台电脑上没有这个案件。")
    return project.title
  }

  #read(): VeskoraWorkbenchSnapshot {
    return this.#computer.documents.readOr(NAME, VeskoraWorkbenchSnapshot, () => ({ events: [], tasks: [] }))
  }
}
