import { ActivityIndicator, Image, Pressable, View } from "react-native"
import type { ImageSettings } from "../../outbox/drafts/keptBatch"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { type ImageMaterial, longPageCount } from "./imageMaterials"
import { useMaterialAddress } from "./useMaterialAddress"

interface MaterialTileProps {
  readonly material: ImageMaterial
  /** The place of the image among the others, from 1. */
  readonly position: number
  readonly width: number
  readonly settings: ImageSettings
  readonly isComputerHere: boolean
  readonly onRetry: () => void
  readonly onMenu: () => void
}

function Badge({ className, text }: { readonly className: string; readonly text: string }) {
  return (
    <View className={`absolute rounded-xl bg-black/60 px-2 py-0.5 ${className}`}>
      <AppText className="text-center text-xs text-white">{text}</AppText>
    </View>
  )
}

function Working({ isComputerHere, material }: Pick<MaterialTileProps, "isComputerHere" | "material">) {
  const isUploading = material.status === "uploading"
  const text = isUploading ? `上传 ${Math.round(material.progress * 100)}%` : "分析中"
  return (
    <View className="absolute inset-0 justify-end bg-black/30">
      <View className="flex-row items-center justify-center gap-1.5 bg-black/60 py-1">
        {isComputerHere && <ActivityIndicator size="small" color="white" />}
        <AppText className="text-xs text-white">{isComputerHere ? text : "等待连接"}</AppText>
      </View>
    </View>
  )
}

export function MaterialTile(props: MaterialTileProps) {
  const { isComputerHere, material, onMenu, onRetry, position, settings, width } = props
  const { error, name, status } = material
  const address = useMaterialAddress(material, width)
  const hasFailed = status === "failed"
  const pages = longPageCount(material, settings)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`第 ${position} 个素材，${name}${hasFailed ? `，${error ?? "处理失败"}` : ""}`}
      accessibilityHint={hasFailed ? "点一下重试，长按可删除" : "长按调整顺序"}
      accessibilityActions={[{ name: "longpress", label: "调整顺序" }]}
      onAccessibilityAction={onMenu}
      delayLongPress={350}
      onLongPress={onMenu}
      onPress={hasFailed ? onRetry : onMenu}
      style={{ width, height: Math.round((width * 4) / 3) }}
      className="overflow-hidden rounded-2xl bg-subtle active:opacity-80"
    >
      {address !== null && (
        <Image
          source={{ uri: address }}
          resizeMethod="resize"
          resizeMode="cover"
          className="h-full w-full"
          accessible={false}
        />
      )}
      {(status === "uploading" || status === "analyzing") && (
        <Working material={material} isComputerHere={isComputerHere} />
      )}
      {hasFailed && (
        <View className="absolute inset-0 items-center justify-center gap-1.5 bg-black/70 p-2">
          <SymbolView name="arrow.clockwise" size={20} tintColor="white" />
          <AppText numberOfLines={3} className="text-center text-xs text-white">
            {error ?? "处理失败"}
          </AppText>
        </View>
      )}
      <Badge className="top-1.5 left-1.5" text={`${position}`} />
      {hasFailed && <Badge className="top-1.5 right-1.5" text="!" />}
      {pages > 0 && <Badge className="bottom-1.5 self-center" text={`长截图 · ${pages} 页`} />}
    </Pressable>
  )
}
