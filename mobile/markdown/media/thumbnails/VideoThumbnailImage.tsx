import { useState } from "react"
import { View } from "react-native"
import { usePreparedConnection } from "../../../connection/environmentCatalog"
import { useEnvironmentServerConfig } from "../../../connection/environmentServers"
import { type ComputerFile, readerOf, versionOf } from "../computerFile"
import { Picture } from "../Picture"
import { makeVideoThumbnail } from "./makeVideoThumbnail"
import { useThumbnail } from "./useThumbnail"

/** The first picture of a video on a computer. It fills its parent, which stays empty until the picture is there. */
export function VideoThumbnailImage({ file }: { readonly file: ComputerFile }) {
  const config = useEnvironmentServerConfig(file.environmentId)
  const isConnected = usePreparedConnection(file.environmentId) !== null
  const capabilities = isConnected ? config?.environment.capabilities : undefined
  const read = readerOf(file, capabilities)
  const uri = useThumbnail(
    // All replies that show the film share one thumbnail.
    { ...file, mentionedIn: undefined },
    makeVideoThumbnail(file, read),
    () => versionOf(file, capabilities),
    read !== null
  )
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
