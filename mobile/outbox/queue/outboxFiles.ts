import type { FilePath } from "../../platform/storage/files/filePath"
import type { Files } from "../../platform/storage/files/files"
import { type QueuedThreadMessage, queuedMessageText, readQueuedMessage } from "./queuedThreadMessage"

const FOLDER = "document/thread-outbox"

interface LoadedOutbox {
  readonly messages: ReadonlyArray<QueuedThreadMessage>
  /** What stands in files that are no messages, or null where one cannot be opened. They stay where they are. */
  readonly unreadable: ReadonlyArray<string | null>
}

/** A file for each message, so that nothing that happens to one touches another. */
export interface ThreadOutboxStorage {
  readonly load: () => Promise<LoadedOutbox>
  readonly write: (message: QueuedThreadMessage) => Promise<void>
  readonly remove: (message: QueuedThreadMessage) => Promise<void>
}

const pathOf = ({ messageId }: QueuedThreadMessage): FilePath =>
  `${FOLDER}/${encodeURIComponent(messageId)}.json`

export const makeThreadOutboxStorage = (files: Files): ThreadOutboxStorage => ({
  load: async () => {
    const found = (await files.list(FOLDER)).filter(
      (file) => !file.isDirectory && file.name.endsWith(".json")
    )
    const unreadable: Array<string | null> = []
    const read = await Promise.all(
      found.map(async ({ name }) => {
        let text: string | null = null
        try {
          text = await files.readText(`${FOLDER}/${name}`)
          return text === null ? [] : [readQueuedMessage(text)]
        } catch {
          unreadable.push(text)
          return []
        }
      })
    )
    return { messages: read.flat(), unreadable }
  },
  write: (message) => files.write(pathOf(message), queuedMessageText(message)),
  remove: (message) => files.remove(pathOf(message))
})
