import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { OrchestrationShellStreamEvent } from "@quarnix/contracts/orchestration/orchestrationStreams"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import * as Schema from "effect/Schema"
import { holdLimit } from "../../../scripts/limits.ts"
import type { ConnectionCatalogEntry } from "../../connection/registrations.ts"
import type { EnvironmentCatalog } from "../environmentCatalogAtoms.ts"
import { createEnvironmentProjectAtoms } from "./projectAtoms.ts"
import { applyShellStreamEvent } from "./shellProjection.ts"
import { shellSnapshotFixture } from "./shellSnapshot.testing.ts"
import { createEnvironmentThreadShellAtoms } from "./threadShellAtoms.ts"

// What one changed conversation costs in a long list, beside what it costs in a short one: an agent changes its own with
// every word. Both are timed in turns, in this run, so that the ratio means the same on every machine.

const LONG = 10_000
const SHORT = 100
const MAX_RATIO = 15
const ROUNDS = 30
const CHANGES = 20

const decode = Schema.decodeUnknownSync(OrchestrationShellStreamEvent)
const office = EnvironmentId.make("office")

/** The cells that the first screen and an open conversation read. */
const follow = (length: number) => {
  const indexes = Array.from(Array(length).keys())
  let snapshot = shellSnapshotFixture({
    projects: indexes.filter((index) => index % 10 === 0).map((index) => `case-${index}`),
    threads: indexes.map((index) => `thread-${index}@case-${index - (index % 10)}`)
  })
  const cells = AtomRegistry.make()
  const snapshotCell = Atom.make<OrchestrationShellSnapshot | null>(snapshot)
  const lists = {
    catalogValueAtom: Atom.make<EnvironmentCatalog>({
      isReady: true,
      entries: new Map([[office, {} as ConnectionCatalogEntry]])
    }),
    snapshotAtom: () => snapshotCell
  }
  const threads = createEnvironmentThreadShellAtoms(lists)
  const threadId = ThreadId.make(`thread-${length / 2}`)
  cells.mount(createEnvironmentProjectAtoms(lists).projectsAtom)
  cells.mount(threads.threadShellsAtom)
  const thread = threads.threadShellAtom({ environmentId: office, threadId })
  cells.mount(thread)
  const record = snapshot.threads[length / 2]!
  /** What the computer sends when the agent has written one word more. */
  const change = () => {
    const sequence = snapshot.snapshotSequence + 1
    return JSON.stringify({
      kind: "thread-upserted",
      sequence,
      thread: { ...record, title: `第 ${sequence} 稿` }
    })
  }
  return () => {
    let spent = 0
    for (let index = 0; index < CHANGES; index++) {
      const text = change()
      const start = performance.now()
      snapshot = applyShellStreamEvent(snapshot, decode(JSON.parse(text)))
      cells.set(snapshotCell, snapshot)
      spent += performance.now() - start
    }
    if (cells.get(thread)?.title !== `第 ${snapshot.snapshotSequence} 稿`) throw new Error("nobody was told")
    return spent / CHANGES
  }
}

const long = follow(LONG)
const short = follow(SHORT)
const times = { long: [] as Array<number>, short: [] as Array<number> }
for (let round = 0; round < ROUNDS; round++) {
  times.short.push(short())
  times.long.push(long())
}
// The fastest round is the one that nothing else on the machine disturbed.
const floor = Math.min(...times.short)
holdLimit({
  what: `one changed conversation of ${LONG}`,
  measured: Math.min(...times.long) / floor,
  most: MAX_RATIO,
  unit: "×",
  floor: `one of ${SHORT}, ${(floor * 1000).toFixed(0)} µs`
})
