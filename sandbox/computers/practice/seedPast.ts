import * as Schema from "effect/Schema"
import { atomically } from "../../store.ts"
import type { Computer } from "../computer.ts"
import type { StartedFeature } from "../computerFeature.ts"
import type { PracticeCase } from "./practiceCase.ts"

const Names = Schema.Array(Schema.String)

/** Gives a computer its past, each feature's once: what people have deleted since does not come back. */
export const seedPast = (
  { documents, orchestration, store }: Computer,
  features: Readonly<Record<string, StartedFeature>>,
  cases: ReadonlyArray<PracticeCase>
): void =>
  atomically(store, () => {
    // Computers had conversations before they kept this list.
    const seeded = documents.readOr("seeded", Names, () =>
      orchestration.sequence > 0 ? ["files", "orchestration"] : []
    )
    const now = Date.now()
    const missing = Object.entries(features).filter(([name, { seed }]) => seed && !seeded.includes(name))
    for (const [, { seed }] of missing) seed?.(cases, now)
    documents.write("seeded", Names, [...seeded, ...missing.map(([name]) => name)])
  })
