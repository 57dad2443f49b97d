import { changedPlaces } from "@quarnix/client-runtime/state/places"
import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { tabEnvironmentsAtom } from "../connection/computers/tabEnvironments"
import { environmentProjects } from "../connection/environmentProjects"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { buildCaseListEntries } from "./caseListEntries"
import { activityTime } from "./conversationStatus"
import { type DecoratedCaseEntry, decorateCaseEntries } from "./decorateCaseEntries"

type Threads = ReadonlyArray<ScopedThreadShell>

const countsLike = (before: ScopedThreadShell, after: ScopedThreadShell) =>
  before.id === after.id &&
  before.environmentId === after.environmentId &&
  before.projectId === after.projectId &&
  before.archivedAt === after.archivedAt &&
  activityTime(before) === activityTime(after)

/**
 * All conversations. The list only changes when one is added, removed, archived or asked something new: an agent that writes
 * changes its conversation many times a minute, and the list of cases shows nothing of that.
 */
const threadsOfCasesAtom = Atom.make((get): Threads => {
  const threads = get(environmentThreadShells.threadShellsAtom)
  const before = Option.getOrNull(get.self<Threads>())
  const isAsBefore =
    before?.length === threads.length &&
    changedPlaces(before, threads).every((place) => countsLike(before[place]!, threads[place]!))
  return isAsBefore ? before : threads
}).pipe(Atom.withLabel("mobile:threads-of-cases"))

/** The cases of all computers, the one with the latest activity first. */
export const caseEntriesAtom = Atom.make((get): ReadonlyArray<DecoratedCaseEntry> => {
  const before = Option.getOrNull(get.self<ReadonlyArray<DecoratedCaseEntry>>())
  const entries = buildCaseListEntries({
    projects: get(environmentProjects.projectsAtom),
    threads: get(threadsOfCasesAtom)
  })
  return reuseUnchanged(before, decorateCaseEntries({ ...get(tabEnvironmentsAtom), entries }))
}).pipe(Atom.withLabel("mobile:case-entries"))
