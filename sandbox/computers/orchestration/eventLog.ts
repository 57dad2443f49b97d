import type { CommandId } from "@quarnix/contracts/identifiers"
import { EventId } from "@quarnix/contracts/identifiers"
import type { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import { randomUUID } from "node:crypto"
import type { Store } from "../../store.ts"

/** Subscribers that keep up are served from memory: this covers a few minutes of every thread streaming. */
const KEPT_IN_MEMORY = 20_000

type DraftOf<Event> = Event extends OrchestrationEvent ? Pick<Event, "type" | "payload"> : never

/** A change that has no place in the log yet. */
export type EventDraft = DraftOf<OrchestrationEvent>

/** Why events are recorded, and when they happened. */
export interface EventCause {
  readonly commandId: CommandId | null
  /** ISO 8601. */
  readonly at: string
}

/** Everything that ever happened on one computer, numbered from 1 without a gap. */
export class EventLog {
  readonly #computer: string
  readonly #store: Store
  /** The end of the log. The first event in here has the sequence `#floor + 1`. */
  #recent: Array<OrchestrationEvent> = []
  #floor: number

  constructor(store: Store, computer: string) {
    this.#store = store
    this.#computer = computer
    const row = store
      .prepare("SELECT max(sequence) AS last FROM computer_events WHERE computer = ?")
      .get(computer)
    this.#floor = Number(row?.["last"] ?? 0)
  }

  /** The sequence of the newest event; 0 while there is none. */
  get last(): number {
    return this.#floor + this.#recent.length
  }

  /** Only in memory until `write` is called with them: a step that fails must leave no trace. */
  number(drafts: ReadonlyArray<EventDraft>, cause: EventCause): ReadonlyArray<OrchestrationEvent> {
    return drafts.map((draft, index) => {
      const project = draft.type.startsWith("project.")
      return {
        sequence: this.last + index + 1,
        eventId: EventId.make(randomUUID()),
        aggregateKind: project ? "project" : "thread",
        aggregateId: "threadId" in draft.payload ? draft.payload.threadId : draft.payload.projectId,
        occurredAt: cause.at,
        commandId: cause.commandId,
        causationEventId: null,
        correlationId: cause.commandId,
        metadata: {},
        ...draft
      } as OrchestrationEvent
    })
  }

  write(events: ReadonlyArray<OrchestrationEvent>): void {
    const insert = this.#store.prepare("INSERT INTO computer_events VALUES (?, ?, ?, ?)")
    for (const event of events) {
      insert.run(this.#computer, event.sequence, event.aggregateId, JSON.stringify(event))
    }
  }

  /** Keeps events in memory, too. To be called once they are written for good. */
  keep(events: ReadonlyArray<OrchestrationEvent>): void {
    this.#recent.push(...events)
    if (this.#recent.length > 2 * KEPT_IN_MEMORY) {
      this.#floor += this.#recent.length - KEPT_IN_MEMORY
      this.#recent = this.#recent.slice(-KEPT_IN_MEMORY)
    }
  }

  /** What happened to one project or thread after `sequence`, in order. */
  after(sequence: number, aggregateId: string): ReadonlyArray<OrchestrationEvent> {
    if (sequence >= this.#floor) {
      return this.#recent.slice(sequence - this.#floor).filter((event) => event.aggregateId === aggregateId)
    }
    return this.#store
      .prepare(
        "SELECT event FROM computer_events WHERE computer = ? AND aggregate = ? AND sequence > ? ORDER BY sequence"
      )
      .all(this.#computer, aggregateId, sequence)
      .map((row) => JSON.parse(String(row["event"])))
  }

  *all(): Generator<OrchestrationEvent> {
    const rows = this.#store
      .prepare("SELECT event FROM computer_events WHERE computer = ? ORDER BY sequence")
      .iterate(this.#computer)
    for (const row of rows) yield JSON.parse(String(row["event"]))
  }
}
