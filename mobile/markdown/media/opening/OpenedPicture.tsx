import { useState } from "react"
import { ActivityIndicator, View } from "react-native"
import { PicturePage } from "../../../platform/media/PicturePage"
import { isLongPicture } from "../displaySize"
import { canBeWhole, Picture } from "../Picture"
import { usePictureSize } from "./usePictureSize"
import { ZoomArea } from "./ZoomArea"

interface OpenedPictureProps {
  readonly name: string
  readonly uri: string
  readonly onError: () => void
  readonly onClose: () => void
}

/** A picture in full screen. One that is long, or too large for the phone to draw at once, scrolls like a page. */
export function OpenedPicture({ name, onClose, onError, uri }: OpenedPictureProps) {
  const size = usePictureSize(uri)
  const [isShown, setIsShown] = useState(false)
  const onShown = () => setIsShown(true)
  const isPage = size && (isLongPicture(size) || !canBeWhole(size))
  return (
    <View className="min-h-0 flex-1">
      {isPage && <PicturePage name={name} uri={uri} onShown={onShown} onError={onError} />}
      {size !== undefined && !isPage && (
        <ZoomArea onPullAway={onClose}>
          <View accessible accessibilityRole="image" accessibilityLabel={name} className="flex-1">
            <Picture
              uri={uri}
              isVisible={isShown}
              isWhole={size !== null}
              onLoad={onShown}
              onError={onError}
            />
          </View>
        </ZoomArea>
      )}
      {!isShown && (
        <View pointerEvents="none" className="absolute inset-0 items-center justify-center">
          <ActivityIndicator color="white" accessibilityLabel="正在加载图片" />
        </View>
      )}
    </View>
  )
}
