import { useState } from "react"
import { ActivityIndicator, View } from "react-native"
import { Picture } from "../Picture"
import { ZoomArea } from "./ZoomArea"

interface OpenedPictureProps {
  readonly name: string
  readonly uri: string
  readonly onError: () => void
  readonly onClose: () => void
}

export function OpenedPicture({ name, onClose, onError, uri }: OpenedPictureProps) {
  const [isLoaded, setIsLoaded] = useState(false)
  return (
    <ZoomArea onPullAway={onClose}>
      <View accessible accessibilityRole="image" accessibilityLabel={name} className="flex-1">
        <Picture uri={uri} isVisible={isLoaded} onLoad={() => setIsLoaded(true)} onError={onError} />
        {!isLoaded && (
          <View className="absolute inset-0 items-center justify-center">
            <ActivityIndicator color="white" accessibilityLabel="正在加载图片" />
          </View>
        )}
      </View>
    </ZoomArea>
  )
}
