import { isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import { createContext, use, useEffect, useState, useSyncExternalStore } from "react"
import { fetchedBefore } from "../../connection/assets/assetUrlAttachments"
import { useRefreshAssetUrl } from "../../connection/assets/assetUrls"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { showAlert } from "../../platform/screen/alerts"
import { download } from "../../platform/storage/files/download"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { makeScreenWorks, type ScreenWorks } from "../../theme/navigation/screenWorks"
import { useWhenLeft } from "../../theme/navigation/useWhenLeft"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { type BringFile, bringerOf, type ComputerFile } from "./computerFile"
import { knownCopy } from "./localCopy"
import type { MediaReference } from "./mediaReference"
import { shareMediaFile } from "./shareMediaFile"

/** A picture, video or file: at an address of its own, or on a computer. */
export type MediaActionsSource = {
  readonly name: string
  readonly mimeType: string
  readonly reference?: MediaReference | undefined
  /** Of a video, in seconds. */
  readonly startsAt?: number | undefined
} & (
  | {
      readonly uri: string
      /** For a file that lies on this phone already. */
      readonly bring?: BringFile | undefined
    }
  | ComputerFile
)

const bringFrom =
  (address: () => Promise<string | null>): BringFile =>
  async (path, signal) => {
    const url = await address()
    if (url === null) throw new Error("文件无法加载，请重新连接后重试。")
    if (!signal.aborted) await download(url, path, signal)
    return ""
  }

const copyOnPhone = (file: ComputerFile): Promise<FilePath | null> => {
  const { environmentId, resource } = file
  return resource._tag === "attachment"
    ? fetchedBefore({ environmentId, attachmentId: resource.attachmentId })
    : knownCopy(file)
}

/** While the computer is away, conversations show copies of its files. What is shown can also be shared. */
const orCopyOnPhone =
  (file: ComputerFile, bring: BringFile): BringFile =>
  (path, signal) =>
    bring(path, signal).catch(async (error: unknown) => {
      const copy = isLostConnection(error) ? await copyOnPhone(file) : null
      if (copy === null) throw error
      await files.copy(copy, path)
      return ""
    })

/**
 * The files of a list that are being fetched to be shared. Kept outside the rows: a row may be gone, and back, before its file
 * is there.
 */
export const FileSharesContext = createContext<ScreenWorks | null>(null)

/** Keeps track of files that are being fetched to be shared. Leaving the screen ends that. */
export const useFileShares = (): ScreenWorks => {
  const [shares] = useState(makeScreenWorks)
  useWhenLeft(shares.cancelAll)
  useEffect(() => shares.cancelAll, [shares])
  return shares
}

/** The same name for every view of the same file. */
export const nameOfSource = (source: MediaActionsSource): string =>
  "uri" in source ? source.uri : JSON.stringify([source.environmentId, source.resource])

export interface FileShare {
  /** From the press until the system has taken over. */
  readonly isSharing: boolean
  /** Does nothing while it is under way, and tells the user itself what went wrong. */
  readonly share: () => void
}

/** Saves a file or hands it to another app. */
export const useFileShare = (source: MediaActionsSource | null, failureTitle = "无法分享文件"): FileShare => {
  const file = source !== null && "resource" in source ? source : null
  const freshUrl = useRefreshAssetUrl(file?.environmentId ?? null, file?.resource ?? null)
  const capabilities = useEnvironmentServerConfig(file?.environmentId ?? null)?.environment.capabilities
  const own = useFileShares()
  const shares = use(FileSharesContext) ?? own
  const isSharing = useSyncExternalStore(
    shares.subscribe,
    () => source !== null && shares.isRunning(nameOfSource(source))
  )

  const share = (shared: MediaActionsSource) => {
    const bring =
      "uri" in shared
        ? (shared.bring ?? bringFrom(async () => shared.uri))
        : orCopyOnPhone(shared, bringerOf(shared, capabilities) ?? bringFrom(freshUrl))
    return shares.run(
      nameOfSource(shared),
      (signal) => shareMediaFile({ bring, name: shared.name, mimeType: shared.mimeType, signal }),
      (error) => showAlert(failureTitle, userFacingErrorText(error, "请重试。"))
    )
  }
  return { isSharing, share: () => void (source && share(source)) }
}
