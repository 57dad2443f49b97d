import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { getAccountUserId, subscribeAccountSession } from "../../account/accountSession"
import { registerCaptureController, showCaptureNotice } from "../../frame/capture/captureState"
import { captureTargetsAtom } from "../../frame/capture/captureTargetsAtom"
import { appState } from "../../platform/device/appState"
import { saveBeforeEnd } from "../../platform/device/savedBeforeEnd"
import { recoveredNotice } from "../notes/captureNotices"
import { loadQueuedNotes, queuedNotesAtom } from "../notes/queuedNotes"
import { ownNotes, runDrain } from "./captureDrain"
import { keepNotesOnLeaving, startNote, stopAndKeepNote, stopNote } from "./recordNote"

/** Computers that were too busy for a note do not tell when they are free again. */
const RETRY_MS = 60_000

/** Changes when a computer may have become able to take a waiting note. */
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

/** Tells the lawyer if a sudden end of the app has cut off her last note. */
const tellRecovered = async () => {
  const recovered = await loadQueuedNotes()
  const own = ownNotes().find(({ id }) => recovered.some((note) => note.id === id))
  if (own !== undefined) showCaptureNotice(recoveredNotice(own), "error")
}

/** Records notes and has them filed, until the returned function is called. */
export const hostCapture = (): (() => void) => {
  const account = getAccountUserId()
  const ends = [
    registerCaptureController({ start: (context) => void startNote(context), stop: stopNote }),
    subscribeAccountSession(() => (getAccountUserId() === account ? undefined : stopAndKeepNote())),
    saveBeforeEnd(keepNotesOnLeaving),
    appState.subscribe((state) => {
      if (state === "active") void runDrain()
    }),
    appAtomRegistry.subscribe(chancesAtom, () => void runDrain(), { immediate: true })
  ]
  tellRecovered().catch(() => undefined)
  const timer = setInterval(() => {
    if (appState.current() === "active" && ownNotes().length > 0) void runDrain()
  }, RETRY_MS)
  return () => {
    clearInterval(timer)
    for (const end of ends) end()
    void stopAndKeepNote()
  }
}
