import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { useEffect } from "react"
import type { CaseFileRef } from "../cache/caseFilePlace"

/** The papers that are being read, or downloaded for that. `clearDeletedCases` leaves them alone. */
export const openPapersAtom = Atom.make<ReadonlyArray<CaseFileRef>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:open-papers")
)

export const useOpenPaper = ({ cwd, environmentId, relativePath }: CaseFileRef): void =>
  useEffect(() => {
    const paper = { environmentId, cwd, relativePath }
    appAtomRegistry.update(openPapersAtom, (open) => [...open, paper])
    return () => appAtomRegistry.update(openPapersAtom, (open) => open.filter((each) => each !== paper))
  }, [cwd, environmentId, relativePath])
