import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { getAccountUserId, subscribeAccountSession } from "../../account/accountSession"
import { appState } from "../../platform/device/appState"
import { registerCaptureController } from "../captureState"
import { queuedNotesAtom } from "../notes/queuedNotes"
import { captureTargetsAtom } from "../targets/captureTargetsAtom"
import { ownNotes, runDrain } from "./captureDrain"
import { onAppLeft, startNote, stopAndKeepNote, stopNote } from "./recordNote"

/** A computer that was busy with something else says nothing when it is free. */
const RETRY_MS = 60_000

/** Changes with whatever may let a waiting note go. */
const chancesAtom = Atom.make((get): string =>
  JSON.stringify([
    get(queuedNotesAtom).length,
    ...get(captureTargetsAtom).map(({ connected, environmentId, notes, voice }) => [
      environmentId,
      connected,
      notes,
      voice
    ])
  ])
).pipe(Atom.withLabel("mobile:capture-chances"))

/** Holds the microphone, and sees to it that what was said is filed. The result ends it. */
export const hostCapture = (): (() => void) => {
  const account = getAccountUserId()
  const ends = [
    registerCaptureController({ start: (context) => void startNote(context), stop: stopNote }),
    subscribeAccountSession(() => (getAccountUserId() === account ? undefined : stopAndKeepNote())),
    appState.subscribe((state) => {
      if (state === "background") onAppLeft()
      if (state === "active") void runDrain()
    }),
    appAtomRegistry.subscribe(chancesAtom, () => void runDrain(), { immediate: true })
  ]
  const timer = setInterval(() => {
    if (appState.current() === "active" && ownNotes().length > 0) void runDrain()
  }, RETRY_MS)
  return () => {
    clearInterval(timer)
    for (const end of ends) end()
    void stopAndKeepNote()
  }
}
