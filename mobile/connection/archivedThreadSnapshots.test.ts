import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { expect, it, vi } from "vitest"
import { threadOf } from "../docket/thread.testing"

const office = EnvironmentId.make("office")
const archived = threadOf("archived", { archivedAt: "2026-03-02T08:00:00Z" })
const backAgain = threadOf("back", { archivedAt: "2026-03-01T08:00:00Z" })
/** The computer has told of both again since the list was read. */
const list = [archived, threadOf("back")]

vi.doMock("./environmentThreadShells", () => ({
  environmentThreadShells: { environmentThreadsAtom: () => Atom.make(list) }
}))
vi.doMock("./orchestrationEnvironment", () => ({
  orchestrationEnvironment: {
    archivedShellSnapshot: () =>
      Atom.make(AsyncResult.success({ projects: [], threads: [archived, backAgain] }))
  }
}))
const { shownArchiveAtom } = await import("./archivedThreadSnapshots")

it("a conversation that was archived while the phone looked on is in the archive, and one that came back is not", () => {
  const shown = AsyncResult.getOrThrow(appAtomRegistry.get(shownArchiveAtom(office)))
  expect(shown.threads).toEqual([archived])
})
