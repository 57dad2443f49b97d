import { useEffect, useEffectEvent, useState } from "react"
import { View } from "react-native"
import { usePreparedConnection } from "../../../connection/environmentCatalog"
import { useEnvironmentServerConfig } from "../../../connection/environmentServers"
import type { FilePath } from "../../../platform/storage/files/filePath"
import { useIsSeen } from "../../../theme/navigation/useIsSeen"
import { type ComputerFile, readerOf } from "../computerFile"
import { Picture } from "../Picture"
import { useLocalUri } from "../useLocalUri"
import { loadVideoThumbnail } from "./loadVideoThumbnail"

const useVideoThumbnail = (file: ComputerFile): FilePath | null => {
  const capabilities = useEnvironmentServerConfig(file.environmentId)?.environment.capabilities
  const read = readerOf(file, capabilities)
  const isSeen = useIsSeen()
  const [path, setPath] = useState<FilePath | null>(null)
  const load = useEffectEvent((canAsk: boolean, signal: AbortSignal) =>
    loadVideoThumbnail(file, canAsk ? read : null, signal)
  )
  const isWanted = path === null && isSeen
  const canAsk = usePreparedConnection(file.environmentId) !== null && read !== null
  useEffect(() => {
    if (!isWanted) return
    const leaving = new AbortController()
    load(canAsk, leaving.signal).then(
      (made) => !leaving.signal.aborted && setPath(made),
      () => undefined
    )
    return () => leaving.abort()
  }, [canAsk, isWanted])
  return path
}

/** The first picture of a video on a computer fills what it stands in, once it is there. */
export function VideoThumbnailImage({ file }: { readonly file: ComputerFile }) {
  const uri = useLocalUri(useVideoThumbnail(file))
  const [isLoaded, setIsLoaded] = useState(false)
  return (
    uri !== null && (
      <View testID="video-thumbnail" className="absolute inset-0">
        <Picture
          uri={uri}
          isCut
          isVisible={isLoaded}
          onLoad={() => setIsLoaded(true)}
          onError={() => undefined}
        />
      </View>
    )
  )
}
