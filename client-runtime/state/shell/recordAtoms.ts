import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { arrayElementsEqual } from "../scopedKeys.ts"
import { scopeOnce } from "../scopedRecords.ts"
import { indexRecords, type RecordIndex, type ShellRecord } from "./recordIndex.ts"
import type { ShellCells } from "./shellCells.ts"

/**
 * The cases, or the conversations, of each computer and of all. What a change does not touch stays the same object, from
 * the record to the whole list.
 */
export const createRecordAtoms = <A extends ShellRecord, B, Ref>(
  { catalogValueAtom, snapshotAtom }: ShellCells,
  options: {
    readonly name: "project" | "thread"
    readonly recordsOf: (snapshot: OrchestrationShellSnapshot) => ReadonlyArray<A>
    readonly scope: (environmentId: EnvironmentId, record: A) => B
    readonly refTo: (environmentId: EnvironmentId, record: A) => Ref
    readonly refsEqual: (a: ReadonlyArray<Ref>, b: ReadonlyArray<Ref>) => boolean
  }
) => {
  const { name, recordsOf, refsEqual, refTo } = options
  const scoped = scopeOnce(options.scope)
  const none: ReadonlyArray<A> = Object.freeze([])

  const recordsAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => {
      const snapshot = get(snapshotAtom(environmentId))
      return snapshot === null ? none : recordsOf(snapshot)
    }).pipe(Atom.withLabel(`environment-${name}s:${environmentId}`))
  )
  const indexAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) =>
      indexRecords(
        get(recordsAtom(environmentId)),
        (record) => scoped(environmentId, record),
        Option.getOrUndefined(get.self<RecordIndex<A, B>>())
      )
    ).pipe(Atom.withLabel(`environment-${name}-index:${environmentId}`))
  )
  /** For cells that depend only on which records there are, in which cases and in which order. */
  const orderAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => get(indexAtom(environmentId)).order)
  )
  const refsAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get): ReadonlyArray<Ref> =>
      get(orderAtom(environmentId)).map((record) => refTo(environmentId, record))
    ).pipe(Atom.withEquality(refsEqual), Atom.withLabel(`environment-${name}-refs:${environmentId}`))
  )

  /** Joins the lists of all computers, in the order of the computers. */
  const ofAll = <C>(listOf: (get: Atom.AtomContext, environmentId: EnvironmentId) => ReadonlyArray<C>) =>
    Atom.make((get): ReadonlyArray<C> => {
      const lists = [...get(catalogValueAtom).entries.keys()].map((id) => listOf(get, id))
      return lists.length === 1 ? lists[0]! : lists.flat()
    })
  return {
    recordsAtom,
    indexAtom,
    orderAtom,
    refsAtom,
    allRefsAtom: ofAll((get, id) => get(refsAtom(id))).pipe(
      Atom.withEquality(refsEqual),
      Atom.withLabel(`environment-${name}-refs`)
    ),
    allAtom: ofAll((get, id) => get(indexAtom(id)).scoped).pipe(Atom.withEquality(arrayElementsEqual))
  }
}
