import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import { arrayElementsEqual } from "@quarnix/client-runtime/state/scopedKeys"
import { logFailure } from "@quarnix/shared/logFailure"
import * as Effect from "effect/Effect"
import * as Atom from "effect/reactivity/Atom"
import { useEffect } from "react"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { environmentShell } from "../../connection/environmentShells"
import { runOrThrow } from "../../connection/runOrThrow"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { clearDeletedCases } from "./clearDeletedCases"
import { openPapersAtom } from "./openPapers"

/**
 * A computer that has just started may list more cases from moment to moment. After this time its list is complete, and the
 * phone has stored which cases have left it.
 */
const SETTLED_MS = 10_000

/** The cases of each connected computer. Changes when cases come or go, and not with what is done in them. */
const listedCasesAtom = Atom.make((get) =>
  [...get(environmentCatalog.catalogValueAtom).entries.keys()].map((environmentId) => {
    const { snapshot, status } = get(environmentShell.stateValueAtom(environmentId))
    return status === "live" ? snapshot?.projects : undefined
  })
).pipe(Atom.withEquality(arrayElementsEqual), Atom.withLabel("mobile:listed-cases"))

const clear = createRuntimeCommand(connectionAtomRuntime, {
  label: "papers:clear-deleted-cases",
  concurrency: { mode: "serial", key: () => "all" },
  execute: Effect.fnUntraced(function* (_: void) {
    const open = appAtomRegistry.get(openPapersAtom)
    for (const environmentId of appAtomRegistry.get(environmentCatalog.catalogValueAtom).entries.keys()) {
      const { snapshot, status } = appAtomRegistry.get(environmentShell.stateValueAtom(environmentId))
      if (snapshot === null || status !== "live") continue
      const ofComputer = open.filter((paper) => paper.environmentId === environmentId)
      yield* clearDeletedCases(environmentId, snapshot, ofComputer)
    }
  })
})

const followDeletedCases = (): (() => void) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = () =>
    runOrThrow(clear, undefined).catch((error: unknown) =>
      logFailure("[case-files] could not clear what is kept of deleted cases", error)
    )
  const lookSoon = () => {
    clearTimeout(timer)
    timer = setTimeout(() => void look(), SETTLED_MS)
  }
  const ends = [
    appAtomRegistry.subscribe(listedCasesAtom, lookSoon, { immediate: true }),
    appAtomRegistry.subscribe(openPapersAtom, lookSoon)
  ]
  return () => {
    clearTimeout(timer)
    for (const end of ends) end()
  }
}

export default function DeletedCaseFollower() {
  useEffect(followDeletedCases, [])
  return null
}
