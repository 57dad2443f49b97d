import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createRuntimeCommand, runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { type ThreadCellKey, threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { type CachePlace, loadCachedRecord } from "../../persistence/database/cachedRecord"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"
import { NO_MARKS, ThreadMarks } from "./threadMarks"

const VERSION = 1
const Row = Schema.fromJsonString(ThreadMarks)

const placeOf = ({ environmentId, threadId }: ScopedThreadRef): CachePlace => ({
  environmentId,
  kind: "thread-marks",
  cacheKey: threadId
})

/** The marks that have changed since the app started. */
const changedMarksAtom = Atom.make<ReadonlyMap<ThreadCellKey, ThreadMarks>>(new Map()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:thread-marks")
)

const storedMarksAtom = Atom.family((key: string) =>
  connectionAtomRuntime.atom(loadCachedRecord(Row, JSON.parse(key) as CachePlace))
)

export const threadMarksAtom = threadFamily("marks", (get, thread): ThreadMarks => {
  const changed = get(changedMarksAtom).get(threadKey(thread))
  if (changed !== undefined) return changed
  const stored = AsyncResult.value(get(storedMarksAtom(JSON.stringify(placeOf(thread)))))
  return Option.getOrElse(Option.flatten(stored), () => NO_MARKS)
})

interface MarksChange {
  readonly thread: ScopedThreadRef
  readonly change: (marks: ThreadMarks) => ThreadMarks
}

const changeMarksCommand = createRuntimeCommand(connectionAtomRuntime, {
  label: "thread marks",
  // Two changes in a row must both stay.
  concurrency: { mode: "serial", key: ({ thread }: MarksChange) => threadKey(thread) },
  execute: Effect.fnUntraced(function* ({ change, thread }: MarksChange, atoms) {
    const key = threadKey(thread)
    const place = placeOf(thread)
    const known = atoms.get(changedMarksAtom).get(key)
    const marks = known ?? Option.getOrElse(yield* loadCachedRecord(Row, place), () => NO_MARKS)
    const next = change(marks)
    if (next === marks) return
    atoms.update(changedMarksAtom, (all) => new Map(all).set(key, next))
    const database = yield* MobileDatabase
    const registry = yield* EnvironmentRegistry
    const { cacheKey, environmentId, kind } = place
    yield* registry.whileRegistered(
      environmentId,
      database.saveCache(environmentId, kind, cacheKey, VERSION, yield* Schema.encodeEffect(Row)(next))
    )
  })
})

/** Remembers something about a thread that its computer will not tell again. */
export const changeThreadMarks = (thread: ScopedThreadRef, change: MarksChange["change"]): void =>
  void runAtomCommand(appAtomRegistry, changeMarksCommand, { thread, change })
