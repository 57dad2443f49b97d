import { File } from "expo-file-system"
import { isAvailableAsync, shareAsync } from "expo-sharing"
import { Share } from "react-native"
import { steppingAside, untilInFront } from "../device/foregroundHandoff"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"

export interface SharedFile {
  /** The receiver sees the name of the file itself. */
  readonly path: FilePath
  readonly mimeType: string
  /** Shown above the list of apps to choose from. */
  readonly title?: string
}

/**
 * Gives files and texts to other apps. Resolves when the system has taken over, whether or not the user then picks an app.
 * Nothing opens once the signal is aborted: by then the user reads something else, and would give that app the wrong file.
 * `useScreenWork` has such a signal.
 */
export interface Sharing {
  readonly canShareFiles: () => Promise<boolean>
  /** Offers a file to other apps. In a browser, the file is downloaded. */
  readonly shareFile: (file: SharedFile, signal: AbortSignal) => Promise<void>
  /** Opens a file in the app with which the user reads such files. Where there is none, the file is shared. */
  readonly openFile: (file: SharedFile, signal: AbortSignal) => Promise<void>
  readonly shareText: (text: string, title: string | undefined, signal: AbortSignal) => Promise<void>
}

const offer = async (open: () => Promise<unknown>, signal: AbortSignal): Promise<void> => {
  await untilInFront()
  if (!signal.aborted) await steppingAside(open)
}

const shareFile: Sharing["shareFile"] = async ({ path, mimeType, title }, signal) => {
  const uri = await files.uri(path)
  await offer(() => shareAsync(uri, { mimeType, ...(title !== undefined && { dialogTitle: title }) }), signal)
}

export const sharing: Sharing = {
  canShareFiles: () => isAvailableAsync(),
  shareFile,
  openFile: async (shared, signal) => {
    const file = new File(await files.uri(shared.path))
    const { mimeType } = shared
    if (await file.canPreview({ mimeType })) await offer(() => file.preview({ mimeType }), signal)
    else await shareFile(shared, signal)
  },
  shareText: (text, title, signal) =>
    offer(() => Share.share({ message: text }, title === undefined ? {} : { dialogTitle: title }), signal)
}
