import { File } from "expo-file-system"
import { isAvailableAsync, shareAsync } from "expo-sharing"
import { Share } from "react-native"
import { steppingAside } from "../device/foregroundHandoff"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"

export interface SharedFile {
  /** The receiver sees the name of the file itself. */
  readonly path: FilePath
  readonly mimeType: string
  /** Above the list of apps to choose from. */
  readonly title?: string
}

/** Resolves when the system has taken over, whether or not the user then picks an app. */
export interface Sharing {
  readonly canShareFiles: () => Promise<boolean>
  /** In a browser the file is downloaded. */
  readonly shareFile: (file: SharedFile) => Promise<void>
  /** In the app that the user reads such files with; where there is none, it is shared. */
  readonly openFile: (file: SharedFile) => Promise<void>
  readonly shareText: (text: string, title?: string) => Promise<void>
}

const shareFile: Sharing["shareFile"] = async ({ path, mimeType, title }) => {
  const uri = await files.uri(path)
  await steppingAside(() => shareAsync(uri, { mimeType, ...(title !== undefined && { dialogTitle: title }) }))
}

export const sharing: Sharing = {
  canShareFiles: () => isAvailableAsync(),
  shareFile,
  openFile: async (shared) => {
    const file = new File(await files.uri(shared.path))
    const { mimeType } = shared
    if (await file.canPreview({ mimeType })) await steppingAside(() => file.preview({ mimeType }))
    else await shareFile(shared)
  },
  shareText: async (text, title) => {
    const options = title === undefined ? {} : { dialogTitle: title }
    await steppingAside(() => Share.share({ message: text }, options))
  }
}
