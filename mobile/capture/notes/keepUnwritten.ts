import { getAccountUserId } from "../../account/accountSession"
import { uuidv4 } from "../../persistence/identifiers"
import type { RecordedSound } from "../../platform/media/recorder"
import { localDateTimeKey } from "../../theme/time/clockTime"
import type { CaptureContext } from "../captureContext"
import type { QueuedCaptureNote } from "./queuedNote"
import { enqueueRecording } from "./queuedNotes"

/** Keeps speech that was no note and could not be written down. The lawyer finds it among her notes, to be heard. */
export const keepUnwritten = (
  sound: RecordedSound,
  spoken: CaptureContext & Pick<QueuedCaptureNote, "durationMs"> & { readonly problem: string }
): Promise<boolean> =>
  enqueueRecording(
    {
      ...spoken,
      id: uuidv4(),
      recordedAt: localDateTimeKey(new Date(Date.now() - spoken.durationMs)),
      text: null,
      quiet: false,
      lastNotice: null,
      accountId: getAccountUserId(),
      mimeType: sound.mimeType,
      refusals: {}
    },
    sound
  )
