import { type ReactNode, use, useState } from "react"
import { ActivityIndicator, type LayoutChangeEvent, Pressable, View, type ViewStyle } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { MarkdownImageAvailableWidthContext } from "../availableWidth"
import {
  isLongPicture,
  MARKDOWN_IMAGE_MAX_WIDTH,
  resolveMarkdownImageDisplaySize,
  type Size,
  TILE_RATIO
} from "./displaySize"
import { MediaActionsMenu } from "./MediaActionsMenu"
import { OpenFileContext } from "./opening/openedFile"
import { Picture } from "./Picture"
import { type MediaActionsSource, nameOfSource } from "./useFileShare"

/** The width for a picture: at first that of the text around it, and after the first layout the smaller one of both. */
const useRoom = () => {
  const around = use(MarkdownImageAvailableWidthContext)
  const [own, setOwn] = useState(0)
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => setOwn(nativeEvent.layout.width)
  return { width: around > 0 && own > 0 ? Math.min(around, own) : around || own, onLayout }
}

const TILE: ViewStyle = { width: 280, maxWidth: "100%", aspectRatio: TILE_RATIO }

const boxOf = (size: Size | null, room: number): ViewStyle => {
  if (size !== null && isLongPicture(size)) return TILE
  return (
    (size && resolveMarkdownImageDisplaySize(size, room)) ?? {
      aspectRatio: 16 / 9,
      width: room > 0 ? Math.min(room, MARKDOWN_IMAGE_MAX_WIDTH) : "100%"
    }
  )
}

interface PictureFrameProps {
  /** The picture's own size, or null until it is known. */
  readonly size: Size | null
  readonly alt: string | null
  /** True to show only a part of the picture, in a box of the usual size: a whole page would push all else away. */
  readonly isTile?: boolean | undefined
  /** The file for the menu that a long press opens. */
  readonly actionsSource?: MediaActionsSource | undefined
  /** What screen readers say. */
  readonly label?: string
  readonly onPress?: (() => void) | undefined
  readonly children: ReactNode
}

/** Keeps the place of a picture, and says below it what it shows. */
export function PictureFrame(props: PictureFrameProps) {
  const { actionsSource, alt, children, isTile = false, onPress, size } = props
  const label = props.label ?? alt ?? actionsSource?.name ?? "图片"
  const { onLayout, width } = useRoom()
  // A picture that does nothing is no button, not even a disabled one: a long press on it opens the menu of the message around it,
  // and screen readers would call it unavailable.
  const Frame = onPress === undefined && actionsSource === undefined ? View : Pressable
  const frame = (
    <Frame
      accessible
      accessibilityRole={onPress === undefined ? props.label && "image" : "button"}
      accessibilityLabel={onPress === undefined ? props.label : label}
      accessibilityHint={actionsSource === undefined ? undefined : "长按查看媒体操作"}
      onPress={onPress}
      className="items-center justify-center overflow-hidden rounded-[10px] bg-md-code-bg active:opacity-80"
      style={isTile ? TILE : boxOf(size, width)}
    >
      {children}
    </Frame>
  )
  return (
    <View onLayout={onLayout} className={isTile ? "max-w-full" : "w-full items-start gap-1.5"}>
      {actionsSource === undefined ? (
        frame
      ) : (
        <MediaActionsMenu source={actionsSource}>{frame}</MediaActionsMenu>
      )}
      {alt !== null && (
        <AppText selectable className="text-sm text-foreground-muted">
          {alt}
        </AppText>
      )}
    </View>
  )
}

export function PictureNote({ children }: { readonly children: string }) {
  return <AppText className="px-3 text-center text-sm text-foreground-muted">{children}</AppText>
}

export const PICTURE_UNAVAILABLE = "图片不可用"

export interface ThreadMarkdownImageViewProps extends Pick<
  PictureFrameProps,
  "actionsSource" | "alt" | "isTile" | "label"
> {
  /** The picture's address, or null until it is known. */
  readonly uri: string | null
  /** Tells the user why there is no picture. */
  readonly unavailable?: string | undefined
  /** The picture's own size, if it is known before the picture has loaded. */
  readonly knownSize?: Size | null
}

/** Sizes of pictures that were shown before: a row that comes back into view is as high as it was. */
const sizes = new Map<string, Size>()

export function ThreadMarkdownImageView({
  knownSize = null,
  unavailable,
  uri,
  ...frame
}: ThreadMarkdownImageViewProps) {
  const [loaded, setLoaded] = useState<{ readonly uri: string; readonly size: Size } | null>(null)
  const [failedUri, setFailedUri] = useState<string | null>(null)
  const openFile = use(OpenFileContext)
  const { actionsSource } = frame
  const isLoaded = loaded !== null && loaded.uri === uri
  const open =
    isLoaded && openFile !== null && actionsSource !== undefined
      ? () => openFile({ kind: "image", source: actionsSource })
      : undefined
  const file = actionsSource && "resource" in actionsSource ? actionsSource : undefined
  // The agent may have drawn the picture anew for a later reply, in another size.
  const name = (actionsSource ? nameOfSource(actionsSource) : (uri ?? "")) + (file?.mentionedIn ?? "")
  const size = loaded?.size ?? knownSize ?? sizes.get(name) ?? null
  return (
    <PictureFrame {...frame} size={size} onPress={open}>
      {unavailable !== undefined || (uri !== null && uri === failedUri) ? (
        <PictureNote>{unavailable ?? PICTURE_UNAVAILABLE}</PictureNote>
      ) : uri === null ? (
        <AfterAMoment>
          <ActivityIndicator size="small" colorClassName="accent-icon-subtle" />
        </AfterAMoment>
      ) : (
        <>
          <Picture
            key={uri}
            uri={uri}
            isVisible={isLoaded}
            isCut={frame.isTile || (size !== null && isLongPicture(size))}
            file={file}
            onLoad={(own) => {
              // A "data:" address is the picture itself, and would stay in memory.
              if (!name.startsWith("data:")) sizes.set(name, own)
              setLoaded({ uri, size: own })
            }}
            onError={() => setFailedUri(uri)}
          />
          {!isLoaded && (
            <View className="absolute inset-0 items-center justify-center">
              <PictureNote>正在加载图片…</PictureNote>
            </View>
          )}
        </>
      )}
    </PictureFrame>
  )
}
