import type { FilePath } from "./filePath"
import { files } from "./files"

/** The folders of copies that are offered to other apps. */
export const OFFERED = {
  replies: "cache/message-exports",
  media: "cache/orvel-attachment-downloads",
  quickAnswers: "cache/quick-chat-exports"
} as const satisfies Record<string, FilePath>

/** Recordings of an earlier version of the app, which ended before it could move them to their place. */
const EARLIER_RECORDINGS: FilePath = "cache/Audio"
/** Where the system's camera puts its files. */
export const PHOTOGRAPHS: FilePath = "cache/ImagePicker"

/** Other apps do not tell when they have read a file, so it is kept for a day. */
const KEPT_MS = 86_400_000

/** How long photographs are kept. By then the last one is back in its field, also after a sudden end of the app. */
const PHOTOGRAPHS_KEPT_MS = 30 * 86_400_000

/**
 * Removes old pictures. The app deletes each as soon as it is done with it, but leaves those that were chosen or taken while it
 * ended.
 */
export const sweepPhotographs = async (): Promise<void> => {
  for (const { modifiedAt, name } of await files.list(PHOTOGRAPHS)) {
    if (modifiedAt > 0 && modifiedAt < Date.now() - PHOTOGRAPHS_KEPT_MS)
      await files.remove(`${PHOTOGRAPHS}/${name}`)
  }
}

/** Removes files that are older than a day. The names in these folders begin with the time, in milliseconds. */
export const sweepOffered = async (): Promise<void> => {
  for (const folder of [...Object.values(OFFERED), EARLIER_RECORDINGS]) {
    for (const { name } of await files.list(folder)) {
      if (Number.parseInt(name, 10) < Date.now() - KEPT_MS) await files.remove(`${folder}/${name}`)
    }
  }
}

/** Removes all that was offered, read or not. */
export const forgetOffered = async (): Promise<void> => {
  for (const folder of Object.values(OFFERED)) await files.remove(folder)
}

/** Deletes all such files when the phone changes hands: the next lawyer must not find what the last one photographed. */
export const forgetHandedFiles = async (): Promise<void> => {
  await forgetOffered()
  for (const folder of [EARLIER_RECORDINGS, PHOTOGRAPHS]) await files.remove(folder)
}
