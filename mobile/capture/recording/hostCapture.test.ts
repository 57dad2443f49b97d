import type { AccountTokenResponse } from "@quarnix/contracts/account/accountService"
import { expect, it } from "vitest"
import { setAccountSession } from "../../account/accountSession"
import { NO_CASE_CONTEXT } from "../../frame/capture/captureContext"
import { getCaptureState, startCapture } from "../../frame/capture/captureState"
import { microphone } from "../../platform/media/recorder.testing"
import { getQueuedNotes } from "../notes/queuedNotes"
import { ownNotes } from "./captureDrain"
import { hostCapture } from "./hostCapture"

const signIn = (id: string) =>
  setAccountSession({ phase: "signedIn", token: id, user: { id } } as AccountTokenResponse & {
    readonly phase: "signedIn"
  })

it("keeps for a lawyer what she was saying when she signed out, and out of the hands of others", async () => {
  startCapture(NO_CASE_CONTEXT)
  expect(getCaptureState().notice?.text).toBe("录音还没准备好，稍后再试")

  await signIn("lawyer")
  const end = hostCapture()
  startCapture(NO_CASE_CONTEXT)
  await expect.poll(() => microphone.openCount).toBe(1)
  await new Promise((resolve) => setTimeout(resolve, 850))
  await setAccountSession({ phase: "signedOut" })
  expect([microphone.openCount, getQueuedNotes().length]).toEqual([0, 1])
  end()

  await signIn("colleague")
  expect(ownNotes()).toEqual([])
  await signIn("lawyer")
  expect(ownNotes()).toEqual(getQueuedNotes())
})
