import type { CommandId } from "@quarnix/contracts/identifiers"
import type { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import type {
  OrchestrationReadModel,
  OrchestrationShellSnapshot,
  OrchestrationThread,
  OrchestrationThreadShell
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationShellStreamEvent } from "@quarnix/contracts/orchestration/orchestrationStreams"
import type { OrchestrationProjectShell } from "@quarnix/contracts/orchestration/projects"
import { makeListeners } from "@quarnix/shared/listeners"
import { atomically, type Store } from "../../store.ts"
import { EventLog, type EventCause, type EventDraft } from "./eventLog.ts"
import { projectThread } from "./threadProjection.ts"
import { shellOf } from "./threadShell.ts"

/** The projects and threads of one computer, as its event log has made them. */
export class Orchestration {
  readonly #computer: string
  readonly #store: Store
  readonly #log: EventLog
  readonly #projects = new Map<string, OrchestrationProjectShell>()
  readonly #threads = new Map<string, OrchestrationThread>()
  /** The latest event of everything that exists or was deleted, the most recently changed last. */
  readonly #latest = new Map<string, OrchestrationEvent>()
  readonly #shells = new WeakMap<OrchestrationThread, OrchestrationThreadShell>()
  readonly #recorded = makeListeners<[events: ReadonlyArray<OrchestrationEvent>]>()
  /** Calls the listener with what was recorded, each time, until the answer is called. */
  readonly onRecorded = this.#recorded.subscribe

  constructor(store: Store, computer: string) {
    this.#computer = computer
    this.#store = store
    this.#log = new EventLog(store, computer)
    for (const event of this.#log.all()) this.#apply(event)
  }

  get sequence(): number {
    return this.#log.last
  }

  get projects(): ReadonlyMap<string, OrchestrationProjectShell> {
    return this.#projects
  }

  get threads(): ReadonlyMap<string, OrchestrationThread> {
    return this.#threads
  }

  /** Writes changes to the log, all or none, and answers with the sequence of the last. */
  record(drafts: ReadonlyArray<EventDraft>, cause: EventCause): number {
    const events = this.#log.number(drafts, cause)
    const sequence = this.sequence + events.length
    atomically(this.#store, () => {
      this.#log.write(events)
      if (cause.commandId !== null) {
        this.#store
          .prepare("INSERT INTO computer_receipts VALUES (?, ?, ?)")
          .run(this.#computer, cause.commandId, sequence)
      }
    })
    this.#log.keep(events)
    for (const event of events) this.#apply(event)
    if (events.length > 0) this.#recorded.tell(events)
    return sequence
  }

  /** What the command was answered when it first came, if it did. */
  receiptOf(commandId: CommandId): number | undefined {
    const row = this.#store
      .prepare("SELECT sequence FROM computer_receipts WHERE computer = ? AND command = ?")
      .get(this.#computer, commandId)
    return row && Number(row["sequence"])
  }

  eventsAfter(sequence: number, threadId: string): ReadonlyArray<OrchestrationEvent> {
    return this.#log.after(sequence, threadId)
  }

  /** Each project and thread that changed after `sequence` once, as it is now, in the order of their latest changes. */
  shellChangesAfter(sequence: number): ReadonlyArray<OrchestrationShellStreamEvent> {
    const changes: Array<OrchestrationShellStreamEvent> = []
    for (const event of [...this.#latest.values()].toReversed()) {
      if (event.sequence <= sequence) break
      changes.push(this.#shellChange(event))
    }
    return changes.toReversed()
  }

  shellSnapshot(archived = false): OrchestrationShellSnapshot {
    const threads = [...this.#threads.values()].filter(({ archivedAt }) => (archivedAt !== null) === archived)
    const inUse = new Set(threads.map(({ projectId }) => projectId))
    return {
      snapshotSequence: this.sequence,
      projects: [...this.#projects.values()].filter(({ id }) => !archived || inUse.has(id)),
      threads: threads.map((thread) => this.#shellOf(thread)),
      updatedAt: new Date().toISOString()
    }
  }

  wholeSnapshot(): OrchestrationReadModel {
    return {
      snapshotSequence: this.sequence,
      projects: [...this.#projects.values()].map((project) => ({ ...project, deletedAt: null })),
      threads: [...this.#threads.values()],
      updatedAt: new Date().toISOString()
    }
  }

  /** The sequence of the thread's own latest event. */
  threadSequence(threadId: string): number {
    return this.#latest.get(threadId)?.sequence ?? 0
  }

  #shellOf(thread: OrchestrationThread): OrchestrationThreadShell {
    const known = this.#shells.get(thread)
    if (known !== undefined) return known
    const shell = shellOf(thread)
    this.#shells.set(thread, shell)
    return shell
  }

  #shellChange({ sequence, aggregateKind, aggregateId }: OrchestrationEvent): OrchestrationShellStreamEvent {
    if (aggregateKind === "project") {
      const project = this.#projects.get(aggregateId)
      return project === undefined
        ? { kind: "project-removed", sequence, projectId: aggregateId as OrchestrationProjectShell["id"] }
        : { kind: "project-upserted", sequence, project }
    }
    const thread = this.#threads.get(aggregateId)
    return thread === undefined
      ? { kind: "thread-removed", sequence, threadId: aggregateId as OrchestrationThread["id"] }
      : { kind: "thread-upserted", sequence, thread: this.#shellOf(thread) }
  }

  #apply(event: OrchestrationEvent): void {
    const { aggregateId } = event
    if (event.aggregateKind === "project") {
      put(this.#projects, aggregateId, projectAfter(this.#projects.get(aggregateId), event))
    } else {
      put(this.#threads, aggregateId, projectThread(this.#threads.get(aggregateId), event))
    }
    this.#latest.delete(aggregateId)
    this.#latest.set(aggregateId, event)
  }
}

const put = <Value>(map: Map<string, Value>, key: string, value: Value | undefined) =>
  value === undefined ? map.delete(key) : map.set(key, value)

const projectAfter = (
  project: OrchestrationProjectShell | undefined,
  event: OrchestrationEvent
): OrchestrationProjectShell | undefined => {
  switch (event.type) {
    case "project.created": {
      const { projectId: id, ...fields } = event.payload
      return { id, ...fields }
    }
    case "project.meta-updated": {
      const { projectId: _, ...changes } = event.payload
      return project && { ...project, ...changes }
    }
    case "project.deleted":
      return undefined
    default:
      return project
  }
}
