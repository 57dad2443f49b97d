import { useEffect, useEffectEvent, useState } from "react"
import type { FilePath } from "../../../platform/storage/files/filePath"
import { useIsSeen } from "../../../theme/navigation/useIsSeen"
import type { ComputerFile } from "../computerFile"
import type { Road } from "../localCopy"
import { useLocalUri } from "../useLocalUri"
import { loadThumbnail, type MakeThumbnail } from "./loadThumbnail"

/**
 * The address of a file's thumbnail, once it is there. One that could not be made is tried again when `canMake` has
 * changed. Without a file there is none.
 */
export const useThumbnail = (
  file: ComputerFile | null,
  make: MakeThumbnail,
  version: Road["version"],
  canMake = true
): string | null => {
  const isSeen = useIsSeen()
  const [path, setPath] = useState<FilePath | null>(null)
  const load = useEffectEvent(
    async (signal: AbortSignal) => file && loadThumbnail(file, make, version, signal)
  )
  const request = file !== null && isSeen && path === null ? `${canMake}` : null
  useEffect(() => {
    if (request === null) return
    const leaving = new AbortController()
    load(leaving.signal).then(
      (made) => !leaving.signal.aborted && setPath(made),
      () => undefined
    )
    return () => leaving.abort()
  }, [request])
  return useLocalUri(path)
}
