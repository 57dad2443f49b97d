import { useEffect, useEffectEvent, useState } from "react"
import {
  comesInPieces,
  lastingAssetUrl,
  useAssetUrlState,
  useRefreshAssetUrl
} from "../../connection/assets/assetUrls"
import { RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE } from "../../connection/assets/assetUrlState"
import { NO_NETWORK } from "../../connection/away"
import { useEnvironmentPresentation } from "../../connection/computers/environments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { formatCaseFileSize } from "../../docket/files/formatCaseFileSize"
import { FullDisk } from "../../platform/storage/files/fullDisk"
import { videoMimeType } from "../links/mediaTypes"
import { bringerOf, type ComputerFile } from "./computerFile"
import type { Size } from "./displaySize"
import { findFile, type FoundFile } from "./findFile"
import type { MediaActionsSource } from "./useFileShare"
import { useLocalUri } from "./useLocalUri"

interface ComputerFileUrl {
  /** The address, or null until it is known. */
  readonly url: string | null
  /** Tells the user that there is no file. Undefined while it may still come. */
  readonly unavailable: string | undefined
  /** Tells the user why the file could not be loaded, and what she can do. Holds only if `unavailable` is set. */
  readonly why: string
  /** The size of a picture, if the computer has told it before the picture is here. */
  readonly size: Size | null
  /** How much of a film has come, in words for the user. Null if it is played where it is. */
  readonly progress: string | null
  readonly retry: () => void
}

/** Finds the address from which a view can load a computer's file. Mount a new view for another file. */
export const useComputerFileUrl = (file: MediaActionsSource & ComputerFile): ComputerFileUrl => {
  const { environmentId, mentionedIn, resource } = file
  const { presentation } = useEnvironmentPresentation(environmentId)
  const phase = presentation?.connection.phase ?? "available"
  const capabilities = presentation?.serverConfig?.environment.capabilities
  const needsAddress = !comesInPieces(resource, capabilities)
  const served = useAssetUrlState(environmentId, needsAddress ? resource : null, mentionedIn)
  const freshUrl = useRefreshAssetUrl(environmentId, resource)
  const [found, setFound] = useState<FoundFile | null>(null)
  const [failure, setFailure] = useState<{ readonly search: string; readonly error?: unknown } | null>(null)
  const [attempt, setAttempt] = useState(0)
  const [progress, setProgress] = useState<string | null>(null)
  const [closing] = useState(() => new AbortController())
  useEffect(() => () => closing.abort(), [closing])
  const filmType = videoMimeType(file)
  const copyUrl = useLocalUri(found?.copy ?? null, filmType ?? file.mimeType)

  const isAnswering =
    phase === "connected" && (capabilities === undefined || (needsAddress && served._tag === "Loading"))
  // A current file stays in view, even if its computer goes away. An earlier copy is replaced once the computer is back.
  const search = found?.isCurrent === true || isAnswering ? null : `${phase} ${attempt}`
  const find = useEffectEvent(async () => {
    const known = served._tag === "Success" ? served.url : null
    const findAddress = () => {
      // The first address may have expired.
      if (attempt > 0) return freshUrl()
      // If the address of a picture has expired, the picture comes over the connection.
      return filmType === null ? known : lastingAssetUrl(environmentId, { resource, mentionedIn })
    }
    const address = known && (await findAddress())
    const onProgress = (received: number, total: number) =>
      setProgress(`已下载 ${formatCaseFileSize(received)} / 共 ${formatCaseFileSize(total)}\n关闭就停止下载`)
    const player = { closed: closing.signal, onProgress }
    return findFile(file, { address, capabilities, isConnected: phase === "connected", player })
  })
  useEffect(() => {
    if (search === null) return
    let isWanted = true
    const tell = (next: FoundFile | null, error?: unknown) => {
      if (!isWanted) return
      if (next === null) setFailure({ search, error })
      else setFound(next)
    }
    find().then(tell, (error: unknown) => tell(null, error))
    return () => void (isWanted = false)
  }, [search])

  const url = found?.address ?? copyUrl
  const hasFailed = url === null && search !== null && search === failure?.search && phase !== "connecting"
  const isTooFar =
    served._tag === "Failure" && served.reason === "relay-only" && bringerOf(file, capabilities) === null
  const whyAway = useIsPhoneOffline() ? NO_NETWORK : "请重新连接电脑后重试。"
  const whyNotHere = phase === "connected" ? "文件无法加载，可能已移动或删除。" : whyAway
  const whyGone = failure?.error instanceof FullDisk ? failure.error.message : whyNotHere
  const why = isTooFar ? RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE : whyGone
  const nothing = filmType === null ? "图片不可用" : "视频不可用"
  return {
    url,
    unavailable: hasFailed ? (isTooFar ? why : nothing) : undefined,
    why,
    size: served._tag === "Success" ? served.imageDimensions : null,
    progress,
    retry: () => {
      setFound(null)
      setAttempt((count) => count + 1)
    }
  }
}
