import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { OrchestrationShellStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import { expect, it } from "vitest"
import { office } from "../../connection/runtime/connectionRuntime.testing"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import { proposedCaseIdAtom } from "./caseToStoreIn"

it("proposes the case that was worked on last, and the same one while an agent works in another", async () => {
  const items = Effect.runSync(Queue.unbounded<OrchestrationShellStreamItem>())
  const send = (sequence: number, worked: string) => {
    const { threads, ...snapshot } = shellSnapshotFixture({
      sequence,
      projects: ["a", "b"],
      threads: ["t@a", "u@b"]
    })
    const dated = threads.map((thread) =>
      thread.projectId === worked ? { ...thread, updatedAt: `2026-01-0${sequence}T12:00:00.000Z` } : thread
    )
    Effect.runSync(Queue.offer(items, { kind: "snapshot", snapshot: { ...snapshot, threads: dated } }))
    return settled()
  }
  const proposed = proposedCaseIdAtom(office.environmentId)
  // As on a screen, whose lists are brought up to date one after the other.
  appAtomRegistry.mount(caseEntriesAtom)
  appAtomRegistry.mount(proposed)
  office.connect(serverConfigFixture(), {
    [ORCHESTRATION_WS_METHODS.subscribeShell]: () => Stream.fromQueue(items)
  })
  await settled()
  expect(appAtomRegistry.get(proposed)).toBeNull()
  await send(1, "b")
  expect(appAtomRegistry.get(proposed)).toBe("b")
  await send(2, "a")
  expect(appAtomRegistry.get(proposed)).toBe("b")
})
