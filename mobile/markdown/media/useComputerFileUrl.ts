import { useEffect, useEffectEvent, useState } from "react"
import { useAssetUrlState, useRefreshAssetUrl } from "../../connection/assets/assetUrls"
import type { AssetUrlState } from "../../connection/assets/assetUrlState"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { files } from "../../platform/storage/files/files"
import { videoMimeType } from "../links/mediaTypes"
import { bringerOf, type ComputerFile } from "./computerFile"
import { knownCopy, localCopy } from "./localCopy"
import type { MediaActionsSource } from "./useFileShare"

const LOADING: AssetUrlState = { _tag: "Loading" }
const FAILED: AssetUrlState = { _tag: "Failure", reason: "failed" }

const shown = (url: string): AssetUrlState => ({ _tag: "Success", url, imageDimensions: null })

/** The addresses from which pictures have loaded. While their computer is away, the phone's cache still has them. */
const loadedFrom = new Map<string, AssetUrlState>()

interface Found {
  /** The request for a copy on this phone that led to it. Null for an address of the computer. */
  readonly request: string | null
  readonly state: AssetUrlState
}

/**
 * From where a view can load a file of a computer. One in the same network serves it; if it does not, or is reached over the
 * relay, a copy comes here. Mount a new view for another file.
 */
export const useComputerFileUrl = (
  file: MediaActionsSource & ComputerFile
): {
  readonly state: AssetUrlState
  readonly retry: () => void
  /** Tells whether the view could load the file. What has loaded stays as it is, whatever becomes of the computer. */
  readonly onSettled: (hasLoaded: boolean) => void
} => {
  const { environmentId, mentionedIn, resource } = file
  const served = useAssetUrlState(environmentId, resource, mentionedIn)
  const freshUrl = useRefreshAssetUrl(environmentId, resource)
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  const whyNot = served._tag === "Failure" ? served.reason : null
  // A computer may have no address for a file outside of the conversation's present case.
  const bring = whyNot === "relay-only" || whyNot === "failed" ? bringerOf(file, capabilities) : null
  const name = JSON.stringify([environmentId, resource, mentionedIn])
  const [found, setFound] = useState<Found | null>(null)
  const [attempt, setAttempt] = useState(0)

  const needed = bring !== null || whyNot === "disconnected" ? `${whyNot} ${attempt}` : null
  // A copy that is shown must not be given back when the computer falls asleep, nor asked for again when it wakes up.
  const request = found?.state._tag === "Success" ? found.request : needed
  const findCopy = useEffectEvent(async () => {
    const path = bring === null ? await knownCopy(file) : await localCopy(file, bring)
    return path && files.uri(path)
  })
  const show = useEffectEvent((state: AssetUrlState | null) =>
    setFound({ request, state: state ?? loadedFrom.get(name) ?? served })
  )
  useEffect(() => {
    if (request === null) return
    const copy = findCopy()
    let isHere = true
    copy.then(
      (url) => isHere && show(url === null ? null : shown(url)),
      () => isHere && show(FAILED)
    )
    return () => {
      isHere = false
      copy.then(
        (url) => url !== null && files.releaseUri(url),
        () => undefined
      )
    }
  }, [request])

  const known = found !== null && found.request === request ? found.state : null
  const state = known ?? (request === null ? served : LOADING)

  const retry = async () => {
    if (bring !== null) {
      setFound(null)
      setAttempt((count) => count + 1)
      return
    }
    const url = await freshUrl().catch(() => null)
    if (url !== null) setFound({ request: null, state: shown(url) })
  }
  const onSettled = (hasLoaded: boolean) => {
    if (!hasLoaded) {
      setFound(request === null ? null : { request, state: FAILED })
    } else if (state === served && served._tag === "Success" && served.url.startsWith("http")) {
      // That cache keeps no videos.
      if (videoMimeType(file) === null) loadedFrom.set(name, served)
      setFound({ request: null, state: served })
    }
  }
  return { state, retry: () => void retry(), onSettled }
}
