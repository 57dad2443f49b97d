import { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import type { QuickPacket } from "@quarnix/contracts/ai/quickSyncPackets"
import type { ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import * as Schema from "effect/Schema"
import type { Store } from "../../store.ts"

/** Of a deleted conversation only the id stays, so that a late letter can't bring it back. */
export const QUICK_TABLES = [
  `
  CREATE TABLE quick_copies (
    computer TEXT NOT NULL,
    id TEXT NOT NULL,
    copy TEXT,
    PRIMARY KEY (computer, id)
  ) STRICT, WITHOUT ROWID;
  `
]

const Copy = Schema.fromJsonString(
  Schema.Struct({
    meta: QuickConversationMeta,
    turns: Schema.Array(QuickTurn),
    /** The case that it went into, on this computer or another. */
    projectId: Schema.optionalKey(Schema.String)
  })
)
export type QuickCopy = typeof Copy.Type

/** The quick conversations that one computer knows. */
export class QuickCopies {
  readonly #store: Store
  readonly #computer: string

  constructor({ kind, store }: { readonly store: Store; readonly kind: { readonly key: string } }) {
    this.#store = store
    this.#computer = kind.key
  }

  /** Those that are in no case, the latest last. */
  get all(): ReadonlyArray<QuickCopy> {
    return this.#store
      .prepare("SELECT copy FROM quick_copies WHERE computer = ? AND copy IS NOT NULL")
      .all(this.#computer)
      .map(({ copy }) => Schema.decodeUnknownSync(Copy)(copy))
      .filter(({ projectId }) => projectId === undefined)
      .toSorted((one, other) => one.meta.createdAt.localeCompare(other.meta.createdAt))
  }

  find(id: string): QuickCopy | undefined {
    const copy = this.#row(id)?.["copy"]
    return copy == null ? undefined : Schema.decodeUnknownSync(Copy)(copy)
  }

  write(copy: QuickCopy): void {
    this.#put(copy.meta.id, Schema.encodeSync(Copy)(copy))
  }

  delete(id: string): void {
    this.#put(id, null)
  }

  intoCase(id: ThreadId, projectId: ProjectId): void {
    const copy = this.find(id)
    if (copy !== undefined) this.write({ ...copy, projectId })
  }

  /** Does to a conversation what a phone has done to it. */
  take(packet: QuickPacket): void {
    const { id } = packet.conversation
    if (packet.kind === "quick.delete") return this.delete(id)
    const known = this.find(id)
    if (packet.kind === "quick.transfer") {
      if (known !== undefined) this.write({ ...known, projectId: packet.project.id })
      return
    }
    const isDeleted = this.#row(id) !== undefined && known === undefined
    if (isDeleted) return
    const { conversation, turns } = packet
    const isLater = known === undefined || conversation.titleUpdatedAt > known.meta.titleUpdatedAt
    const ids = new Set(known?.turns.map((turn) => turn.id))
    this.write({
      ...known,
      meta: isLater ? conversation : known.meta,
      turns: [...(known?.turns ?? []), ...turns.filter((turn) => !ids.has(turn.id))]
    })
  }

  #row(id: string) {
    return this.#store
      .prepare("SELECT copy FROM quick_copies WHERE computer = ? AND id = ?")
      .get(this.#computer, id)
  }

  #put(id: string, copy: string | null): void {
    this.#store.prepare("INSERT OR REPLACE INTO quick_copies VALUES (?, ?, ?)").run(this.#computer, id, copy)
  }
}
