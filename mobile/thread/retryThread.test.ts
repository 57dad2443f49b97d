import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { sessionFixture } from "@quarnix/client-runtime/state/threads/thread.testing"
import { ThreadId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import { expect, it, vi } from "vitest"
import { UNCONFIRMED } from "../connection/away"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { office } from "../connection/runtime/connectionRuntime.testing"
import { updateComposerDraftSettings } from "../outbox/drafts/draftOperations"
import { shownAlerts } from "../platform/screen/alerts.testing"
import { nextModelSelectionAtom, threadDraftKey } from "./composer/threadDraftAtoms"
import { retryThread } from "./retryThread"
import { isAtWorkAtom } from "./threadAtoms"

const { sent } = office
const thread = { environmentId: office.environmentId, threadId: ThreadId.make("t1") }
const lists = Effect.runSync(Queue.unbounded<unknown>())
const retry = vi.fn((): Effect.Effect<void, unknown> => Effect.void)

office.connect(serverConfigFixture(), {
  [ORCHESTRATION_WS_METHODS.subscribeShell]: () => Stream.fromQueue(lists),
  [WS_METHODS.veskoraThreadRetry]: retry
})

const cells = appAtomRegistry
const shell = environmentThreadShells.threadShellAtom(thread)
cells.mount(shell)

let sequence = 0
/** Sends the computer's list anew. In it, the conversation has this model, and its agent this state. */
const shows = async (model: string, status = "ready") => {
  const list = shellSnapshotFixture({ sequence: ++sequence, projects: ["p1"], threads: ["t1@p1"] })
  const threads = list.threads.map((each) => ({
    ...each,
    modelSelection: { ...each.modelSelection, model },
    session: sessionFixture(status)
  }))
  Queue.offerUnsafe(lists, { kind: "snapshot", snapshot: { ...list, threads } })
  await vi.waitFor(() => expect(cells.get(shell)?.modelSelection.model).toBe(model))
}
const choose = (model: string) =>
  updateComposerDraftSettings(threadDraftKey(thread), {
    modelSelection: { instanceId: ProviderInstanceId.make("codex"), model }
  })
const next = () => cells.get(nextModelSelectionAtom(thread))?.model

it("a second try goes to the model that was chosen, which then belongs to the conversation", async () => {
  await shows("old")

  // The conversation has this model already, and some computers refuse to be told.
  choose("old")
  void retryThread(thread)
  await settled()
  expect([sent.length, retry.mock.calls.length]).toEqual([0, 1])

  choose("new")
  const retried = retryThread(thread)
  await settled()
  await sent.pop()!.accept()
  await retried
  expect(retry).toHaveBeenCalledTimes(2)
  // The list comes later than the receipt.
  expect(next()).toBe("new")
  // The computer may write the model in its own way.
  await shows("new-2026")
  expect(next()).toBe("new-2026")
  await shows("of the office")
  expect(next()).toBe("of the office")
})

it("what is chosen while the computer takes its time stays chosen", async () => {
  choose("new")
  const retried = retryThread(thread)
  await settled()
  choose("newest")
  await sent.pop()!.accept()
  await retried
  await shows("new")
  expect(next()).toBe("newest")
})

it("a second try that the computer has not answered may have begun, and is not said to have failed", async () => {
  choose("new")
  retry.mockReturnValueOnce(Effect.fail(new Cause.TimeoutError("电脑没有及时响应，请稍后再试")))
  await retryThread(thread)
  expect(shownAlerts.map(([title]) => title)).toEqual([UNCONFIRMED.title])
})

it("while an agent only starts, nothing offers to try again or to move the conversation: its computer would refuse", async () => {
  await shows("m1", "starting")
  expect(cells.get(isAtWorkAtom(thread))).toBe(true)
  await shows("m2")
  expect(cells.get(isAtWorkAtom(thread))).toBe(false)
})
