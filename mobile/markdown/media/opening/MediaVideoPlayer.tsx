import { createContext, use, useState } from "react"
import { ActivityIndicator, View } from "react-native"
import { VideoPlayer } from "../../../platform/media/VideoPlayer"
import { useIsSeen } from "../../../theme/navigation/useIsSeen"

/** True while the film is on its way to another app. It is silent meanwhile. */
export const IsSharingContext = createContext(false)

interface MediaVideoPlayerProps {
  readonly uri: string
  readonly name: string
  /** In seconds. */
  readonly startsAt?: number | undefined
  readonly onError: () => void
}

/** Plays a video at once, in all the room that its parent gives it. */
export function MediaVideoPlayer({ name, onError, startsAt = 0, uri }: MediaVideoPlayerProps) {
  const [isReady, setIsReady] = useState(false)
  const isSharing = use(IsSharingContext)
  return (
    <View className="min-h-0 flex-1 bg-black">
      <VideoPlayer
        uri={uri}
        name={name}
        startsAt={startsAt}
        isSeen={useIsSeen() && !isSharing}
        onReady={() => setIsReady(true)}
        onError={onError}
      />
      {!isReady && (
        <View pointerEvents="none" className="absolute inset-0 items-center justify-center">
          <ActivityIndicator color="white" accessibilityLabel="正在加载视频" />
        </View>
      )}
    </View>
  )
}
