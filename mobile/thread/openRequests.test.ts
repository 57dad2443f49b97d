import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { activityFixture, at, snapshotFixture } from "@quarnix/client-runtime/state/threads/thread.testing"
import { ThreadId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import { expect, it, vi } from "vitest"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { office } from "../connection/runtime/connectionRuntime.testing"
import { pendingRequestsAtom } from "./threadAtoms"

const thread = { environmentId: office.environmentId, threadId: ThreadId.make("t1") }
const lists = Effect.runSync(Queue.unbounded<unknown>())
const items = Effect.runSync(Queue.unbounded<unknown>())

office.connect(serverConfigFixture({ overrides: { threadResumeCompletionMarker: true } }), {
  [ORCHESTRATION_WS_METHODS.subscribeShell]: () => Stream.fromQueue(lists),
  [ORCHESTRATION_WS_METHODS.subscribeThread]: () => Stream.fromQueue(items)
})

const cells = appAtomRegistry
const shell = environmentThreadShells.threadShellAtom(thread)
cells.mount(shell)
cells.mount(pendingRequestsAtom(thread))
const countAsked = () => cells.get(pendingRequestsAtom(thread)).userInputs.length

let sequence = 0
/** The computer's list says at that minute whether the thread waits for an answer. */
const tellInList = async (minute: number, hasPendingUserInput: boolean) => {
  const list = shellSnapshotFixture({ sequence: ++sequence, projects: ["p1"], threads: ["t1@p1"] })
  const threads = list.threads.map((each) => ({ ...each, hasPendingUserInput, updatedAt: at(minute) }))
  Queue.offerUnsafe(lists, { kind: "snapshot", snapshot: { ...list, threads } })
  await vi.waitFor(() => expect(cells.get(shell)?.updatedAt).toBe(at(minute)))
}

it("a question that was answered elsewhere is not asked again, though the phone's copy still has it", async () => {
  const question = activityFixture("a1", {
    kind: "user-input.requested",
    payload: { requestId: "r1", questions: [{ id: "q", header: "期限", question: "几天？", options: [] }] }
  })
  await tellInList(1, false)
  const copy = snapshotFixture(1, { thread: { activities: [question], updatedAt: at(2) } })
  Queue.offerUnsafe(items, { kind: "snapshot", snapshot: copy })
  await settled()
  // The list has not heard of the question yet.
  expect(countAsked()).toBe(1)
  await tellInList(3, true)
  expect(countAsked()).toBe(1)
  await tellInList(4, false)
  expect(countAsked()).toBe(0)
  // Lists of old computers never say that a thread waits for an answer. The thread itself does.
  Queue.offerUnsafe(items, { kind: "synchronized" })
  await settled()
  expect(countAsked()).toBe(1)
})
