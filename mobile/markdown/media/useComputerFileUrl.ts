import { useEffect, useEffectEvent, useState } from "react"
import { useAssetUrlState, useRefreshAssetUrl } from "../../connection/assets/assetUrls"
import type { AssetUrlState } from "../../connection/assets/assetUrlState"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { files } from "../../platform/storage/files/files"
import { bringerOf, type ComputerFile } from "./computerFile"
import { localCopy } from "./localCopy"

const LOADING: AssetUrlState = { _tag: "Loading" }
const FAILED: AssetUrlState = { _tag: "Failure", reason: "failed" }

const shown = (url: string): AssetUrlState => ({ _tag: "Success", url, imageDimensions: null })

/**
 * From where a view can load a file of a computer. One in the same network serves it; from one that is reached over the
 * relay a copy comes here.
 */
export const useComputerFileUrl = (
  file: ComputerFile
): { readonly state: AssetUrlState; readonly retry: () => void } => {
  const { environmentId, mentionedIn, resource } = file
  const served = useAssetUrlState(environmentId, resource, mentionedIn)
  const freshUrl = useRefreshAssetUrl(environmentId, resource)
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  const bring =
    served._tag === "Failure" && served.reason === "relay-only" ? bringerOf(file, capabilities) : null
  const key = JSON.stringify(resource)
  const [own, setOwn] = useState<{ readonly key: string; readonly state: AssetUrlState } | null>(null)
  const [attempt, setAttempt] = useState(0)

  const request = bring === null ? null : `${attempt} ${key}`
  const makeCopy = useEffectEvent(async () =>
    bring === null ? null : files.uri(await localCopy(file, bring))
  )
  const show = useEffectEvent((state: AssetUrlState) => setOwn({ key, state }))
  useEffect(() => {
    if (request === null) return
    const copy = makeCopy()
    let isHere = true
    copy.then(
      (url) => isHere && url !== null && show(shown(url)),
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

  const retry = async () => {
    if (request !== null) {
      setOwn(null)
      setAttempt((count) => count + 1)
      return
    }
    const url = await freshUrl().catch(() => null)
    if (url !== null) setOwn({ key, state: shown(url) })
  }
  const known = own?.key === key ? own.state : null
  return { state: known ?? (request === null ? served : LOADING), retry: () => void retry() }
}
