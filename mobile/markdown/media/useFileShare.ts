import { isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import { createContext, use, useSyncExternalStore } from "react"
import { useRefreshAssetUrl } from "../../connection/assets/assetUrls"
import { useEnvironmentPresentation } from "../../connection/computers/environments"
import { showAlert } from "../../platform/screen/alerts"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import type { ScreenWorks } from "../../theme/navigation/screenWorks"
import { useScreenWorks } from "../../theme/navigation/useScreenWork"
import { UserFacingError, userFacingErrorText } from "../../theme/text/errorTexts"
import { type BringFile, bringerOf, bringFrom, type ComputerFile, isMeant } from "./computerFile"
import { lastCopy, shownCopy } from "./localCopy"
import type { MediaReference } from "./mediaReference"
import { shareMediaFile } from "./shareMediaFile"

/** A picture, video or file: at an address of its own, or on a computer. */
export type MediaActionsSource = {
  readonly name: string
  readonly mimeType: string
  readonly reference?: MediaReference | undefined
  /** Where a video begins to play, in seconds. */
  readonly startsAt?: number | undefined
} & (
  | {
      readonly uri: string
      /** Copies a file that is on this phone already, in place of a download. */
      readonly bring?: BringFile | undefined
    }
  | ComputerFile
)

export const ONLY_AT_COMPUTER = "这个文件只能在电脑上打开"

/**
 * Shares what the user sees, which is on this phone already: the file may have changed on its computer since. Any other file is
 * brought first, or is the copy from before while the computer is away.
 */
const shownOr =
  (file: ComputerFile, bring: BringFile, isAway: boolean): BringFile =>
  async (path, signal) => {
    const give = async (copy: FilePath) => {
      await files.copy(copy, path)
      return ""
    }
    const shown = await shownCopy(file)
    if (shown !== null) return give(shown)
    try {
      if (!(await isMeant(file))) throw new UserFacingError(ONLY_AT_COMPUTER)
      return await bring(path, signal)
    } catch (error) {
      const copy = isAway || isLostConnection(error) ? await lastCopy(file) : null
      if (copy === null) throw error
      return give(copy)
    }
  }

/**
 * The files of a list that are being fetched to be shared. Kept outside the rows: a row may be gone, and back, before its file
 * is there.
 */
export const FileSharesContext = createContext<ScreenWorks | null>(null)

/** The same name for every view of the same file. */
export const nameOfSource = (source: MediaActionsSource): string =>
  "uri" in source ? source.uri : JSON.stringify([source.environmentId, source.resource])

export interface FileShare {
  /** True from the press until the system has taken over the file. */
  readonly isSharing: boolean
  /** Shares the file, unless that is under way already. Tells the user if it fails. */
  readonly share: () => void
}

/** Saves a file or hands it to another app; with `isToBeRead`, to one that shows it. */
export const useFileShare = (
  source: MediaActionsSource | null,
  failureTitle = "无法分享文件",
  isToBeRead = false
): FileShare => {
  const file = source !== null && "resource" in source ? source : null
  const freshUrl = useRefreshAssetUrl(file?.environmentId ?? null, file?.resource ?? null)
  const { presentation } = useEnvironmentPresentation(file?.environmentId ?? null)
  const capabilities = presentation?.serverConfig?.environment.capabilities
  const isAway = presentation?.connection.phase !== "connected"
  const own = useScreenWorks()
  const shares = use(FileSharesContext) ?? own
  const isSharing = useSyncExternalStore(
    shares.subscribe,
    () => source !== null && shares.isRunning(nameOfSource(source))
  )

  const share = (shared: MediaActionsSource) => {
    const bring =
      "uri" in shared
        ? (shared.bring ?? bringFrom(async () => shared.uri))
        : shownOr(shared, bringerOf(shared, capabilities) ?? bringFrom(freshUrl), isAway)
    return shares.run(
      nameOfSource(shared),
      (signal) => shareMediaFile({ bring, name: shared.name, mimeType: shared.mimeType, signal, isToBeRead }),
      (error) => showAlert(failureTitle, userFacingErrorText(error, "请重试。"))
    )
  }
  return { isSharing, share: () => void (source && share(source)) }
}
