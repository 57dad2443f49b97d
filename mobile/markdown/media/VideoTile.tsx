import { use } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { MediaActionsMenu } from "./MediaActionsMenu"
import { foreignPlace } from "./mediaSource"
import { OpenFileContext } from "./opening/openedFile"
import { VideoThumbnailImage } from "./thumbnails/VideoThumbnailImage"
import type { MediaActionsSource } from "./useFileShare"

/** A video in a text. If it comes from elsewhere, nothing is loaded until the user presses it. */
export function VideoTile({ source }: { readonly source: MediaActionsSource }) {
  const open = use(OpenFileContext)
  const place = foreignPlace(source.reference)
  const name = place === null ? source.name : `${source.name}（来自 ${place}）`
  return (
    <MediaActionsMenu source={source}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`播放${name}`}
        accessibilityHint="长按查看媒体操作"
        onPress={() => open?.({ kind: "video", source })}
        className="aspect-video w-56 max-w-full justify-end overflow-hidden rounded-[10px] bg-black active:opacity-80"
      >
        {"resource" in source && source.namesake === undefined && (
          <VideoThumbnailImage key={JSON.stringify(source.resource)} file={source} />
        )}
        <View className="absolute inset-0 items-center justify-center">
          <View className="h-11 w-11 items-center justify-center rounded-full border border-white/30 bg-black/45">
            <SymbolView name="play" size={20} tintColor="white" />
          </View>
        </View>
        <AppText numberOfLines={1} className="bg-black/55 px-3 py-2 text-right text-xs text-white">
          {name}
        </AppText>
      </Pressable>
    </MediaActionsMenu>
  )
}
