import type { FilePath } from "./filePath"
import { files } from "./files"

/** Where copies lie that are offered to other apps. */
export const OFFERED = {
  replies: "cache/message-exports",
  media: "cache/orvel-attachment-downloads",
  quickAnswers: "cache/quick-chat-exports"
} as const satisfies Record<string, FilePath>

/** Where the system's recorder puts its files. Some the app did not live to send. */
export const RECORDINGS: FilePath = "cache/Audio"

/** Other apps do not tell when they have read a file, so it is kept for a day. */
const KEPT_MS = 86_400_000

/** Removes what is from before yesterday. The names in these folders begin with the time, in milliseconds. */
export const sweepOffered = async (): Promise<void> => {
  for (const folder of [...Object.values(OFFERED), RECORDINGS]) {
    for (const { name } of await files.list(folder)) {
      if (Number.parseInt(name, 10) < Date.now() - KEPT_MS) await files.remove(`${folder}/${name}`)
    }
  }
}

/** Removes all that was offered, read or not. */
export const forgetOffered = async (): Promise<void> => {
  for (const folder of Object.values(OFFERED)) await files.remove(folder)
}
