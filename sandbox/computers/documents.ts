import { makeListeners } from "@quarnix/shared/listeners"
import * as Schema from "effect/Schema"
import type { Store } from "../store.ts"
import type { OnChanged } from "./followChanges.ts"

/** What one computer keeps as a whole: its settings, its name. */
export class Documents {
  readonly #store: Store
  readonly #computer: string
  readonly #written = makeListeners()
  readonly onWritten: OnChanged = this.#written.subscribe

  constructor(store: Store, computer: string) {
    this.#store = store
    this.#computer = computer
  }

  /** Makes the document where there is none. */
  readOr<A>(name: string, schema: Schema.ConstraintCodec<A, unknown>, make: () => A): A {
    const row = this.#store
      .prepare("SELECT document FROM computer_documents WHERE computer = ? AND name = ?")
      .get(this.#computer, name)
    if (row !== undefined) return Schema.decodeUnknownSync(schema)(JSON.parse(String(row["document"])))
    const made = make()
    this.write(name, schema, made)
    return made
  }

  write<A>(name: string, schema: Schema.ConstraintCodec<A, unknown>, document: A): void {
    this.#store
      .prepare("INSERT OR REPLACE INTO computer_documents VALUES (?, ?, ?)")
      .run(this.#computer, name, JSON.stringify(Schema.encodeSync(schema)(document)))
    this.#written.tell()
  }
}
