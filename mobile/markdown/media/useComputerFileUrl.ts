import { useEffect, useEffectEvent, useState } from "react"
import { comesInPieces, useAssetUrlState, useRefreshAssetUrl } from "../../connection/assets/assetUrls"
import { RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE } from "../../connection/assets/assetUrlState"
import { NO_NETWORK } from "../../connection/away"
import { useEnvironmentPresentation } from "../../connection/computers/environments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { videoMimeType } from "../links/mediaTypes"
import { bringerOf, type ComputerFile } from "./computerFile"
import type { Size } from "./displaySize"
import { findFile, type FoundFile } from "./findFile"
import type { MediaActionsSource } from "./useFileShare"
import { useLocalUri } from "./useLocalUri"

interface ComputerFileUrl {
  /** Null while there is none. */
  readonly url: string | null
  /** Why there is none, in words for the user. Undefined while it may still come. */
  readonly unavailable: string | undefined
  /** What may have become of it. */
  readonly why: string
  /** The size of a picture, if the computer has told it before the picture is here. */
  readonly size: Size | null
  readonly retry: () => void
}

/** From where a view can load a file of a computer. Mount a new view for another file. */
export const useComputerFileUrl = (file: MediaActionsSource & ComputerFile): ComputerFileUrl => {
  const { environmentId, mentionedIn, resource } = file
  const { presentation } = useEnvironmentPresentation(environmentId)
  const phase = presentation?.connection.phase ?? "available"
  const capabilities = presentation?.serverConfig?.environment.capabilities
  const needsAddress = !comesInPieces(resource, capabilities)
  const served = useAssetUrlState(environmentId, needsAddress ? resource : null, mentionedIn)
  const freshUrl = useRefreshAssetUrl(environmentId, resource)
  const [found, setFound] = useState<FoundFile | null>(null)
  const [failed, setFailed] = useState<string | null>(null)
  const [attempt, setAttempt] = useState(0)
  const filmType = videoMimeType(file)
  const copyUrl = useLocalUri(found?.copy ?? null, filmType ?? file.mimeType)

  const isAnswering =
    phase === "connected" && (capabilities === undefined || (needsAddress && served._tag === "Loading"))
  // What is current stays in view, whatever becomes of the computer. An earlier copy is replaced once it is back.
  const search = found?.isCurrent === true || isAnswering ? null : `${phase} ${attempt}`
  const find = useEffectEvent(async () => {
    // The first address may have expired.
    const address = served._tag !== "Success" ? null : attempt === 0 ? served.url : await freshUrl()
    return findFile(file, { address, capabilities, isConnected: phase === "connected" })
  })
  useEffect(() => {
    if (search === null) return
    let isWanted = true
    const tell = (next: FoundFile | null) => {
      if (!isWanted) return
      if (next === null) setFailed(search)
      else setFound(next)
    }
    find().then(tell, () => tell(null))
    return () => void (isWanted = false)
  }, [search])

  const url = found?.address ?? copyUrl
  const hasFailed = url === null && search !== null && search === failed && phase !== "connecting"
  const isTooFar =
    served._tag === "Failure" && served.reason === "relay-only" && bringerOf(file, capabilities) === null
  const whyAway = useIsPhoneOffline() ? NO_NETWORK : "请重新连接电脑后重试。"
  const whyGone = phase === "connected" ? "文件无法加载，可能已移动或删除。" : whyAway
  const why = isTooFar ? RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE : whyGone
  const nothing = filmType === null ? "图片不可用" : "视频不可用"
  return {
    url,
    unavailable: hasFailed ? (isTooFar ? why : nothing) : undefined,
    why,
    size: served._tag === "Success" ? served.imageDimensions : null,
    retry: () => {
      setFound(null)
      setAttempt((count) => count + 1)
    }
  }
}
