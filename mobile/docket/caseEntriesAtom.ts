import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { tabEnvironmentsAtom } from "../connection/computers/tabEnvironments"
import { environmentProjects } from "../connection/environmentProjects"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { buildCaseListEntries } from "./caseListEntries"
import { type DecoratedCaseEntry, decorateCaseEntries } from "./decorateCaseEntries"

/** The cases of all computers, the one with the latest activity first. */
export const caseEntriesAtom = Atom.make((get): ReadonlyArray<DecoratedCaseEntry> => {
  const before = Option.getOrNull(get.self<ReadonlyArray<DecoratedCaseEntry>>())
  const entries = buildCaseListEntries({
    projects: get(environmentProjects.projectsAtom),
    threads: get(environmentThreadShells.threadShellsAtom)
  })
  return reuseUnchanged(before, decorateCaseEntries({ ...get(tabEnvironmentsAtom), entries }))
}).pipe(Atom.withLabel("mobile:case-entries"))
