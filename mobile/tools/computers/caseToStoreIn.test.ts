import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { expect, it, vi } from "vitest"

const entry = (projectId: string, environmentId = "office") => ({ environmentId, projectId })
const caseEntriesAtom = Atom.make([entry("other", "home"), entry("latest"), entry("older")])
vi.doMock("../../cases/data/caseEntriesAtom", () => ({ caseEntriesAtom }))
const { proposedCaseIdAtom } = await import("./caseToStoreIn")

it("proposes the same case while an agent works in another one", () => {
  const proposed = proposedCaseIdAtom("office")
  appAtomRegistry.mount(proposed)
  expect(appAtomRegistry.get(proposed)).toBe("latest")
  appAtomRegistry.set(caseEntriesAtom, [entry("older"), entry("latest")])
  expect(appAtomRegistry.get(proposed)).toBe("latest")
})
