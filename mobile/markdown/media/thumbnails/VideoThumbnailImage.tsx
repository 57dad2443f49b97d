import { useState } from "react"
import { View } from "react-native"
import { usePreparedConnection } from "../../../connection/environmentCatalog"
import { useEnvironmentServerConfig } from "../../../connection/environmentServers"
import { type ComputerFile, readerOf } from "../computerFile"
import { Picture } from "../Picture"
import { makeVideoThumbnail } from "./makeVideoThumbnail"
import { useThumbnail } from "./useThumbnail"

/** The first picture of a video on a computer fills what it stands in, once it is there. */
export function VideoThumbnailImage({ file }: { readonly file: ComputerFile }) {
  const capabilities = useEnvironmentServerConfig(file.environmentId)?.environment.capabilities
  const isConnected = usePreparedConnection(file.environmentId) !== null
  const read = isConnected ? readerOf(file, capabilities) : null
  const uri = useThumbnail(file, makeVideoThumbnail(file, read), read !== null)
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
