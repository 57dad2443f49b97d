import { useEffect, useState } from "react"
import { appUpdates } from "../platform/device/appUpdates"
import { secureStorage } from "../platform/storage/secrets/secureStorage"
import { formatAppUpdateDate } from "./appUpdateTexts"

/** Holds the id of the version that the user was told of last. */
const KEY = "veskora.update-announced.v1"

const SHOWN_MS = 4000

/** Whether the running version is an update that this installation has not announced yet. */
const shouldAnnounceAppUpdate = (
  { id, isEmbedded }: { readonly id: string; readonly isEmbedded: boolean },
  announcedId: string | null
): boolean => id !== "" && !isEmbedded && announcedId !== null && announcedId !== id

/** Kept outside the hook, because the banner may be mounted again. */
let isAnnounced = false

/** The text that is shown for a moment at the first start after an update, else null. */
export const useUpdateAnnouncement = (): string | null => {
  const [text, setText] = useState<string | null>(null)
  useEffect(() => {
    const { isEnabled, running } = appUpdates
    const date = formatAppUpdateDate(running.createdAt)
    if (!isEnabled || running.id === "" || date === null || isAnnounced) return
    isAnnounced = true
    // If the version cannot be stored, the next start announces it again.
    const remember = () => void secureStorage.setItem(KEY, running.id).catch(() => undefined)
    secureStorage.getItem(KEY).then(
      (announcedId) => {
        if (announcedId === running.id) return
        if (!shouldAnnounceAppUpdate(running, announcedId)) return remember()
        setText(`已更新到 ${date} 的版本`)
        setTimeout(() => {
          setText(null)
          remember()
        }, SHOWN_MS)
      },
      () => undefined
    )
  }, [])
  return text
}
