import { useEffect, useState } from "react"
import { ActivityIndicator, Keyboard, Pressable, ScrollView, View } from "react-native"
import { RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE } from "../../../connection/assets/assetUrlState"
import { useSafeAreaInsets } from "../../../platform/screen/safeArea"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { ModalWindow } from "../../../theme/overlays/ModalWindow"
import { AppText } from "../../../theme/text/AppText"
import { normalizeNativeMarkdownUrl } from "../../links/destinations"
import type { ComputerFile } from "../computerFile"
import { useComputerFileUrl } from "../useComputerFileUrl"
import { mediaTitle, type MediaAction, useMediaActions } from "../useMediaActions"
import { MediaVideoPlayer } from "./MediaVideoPlayer"
import type { OpenedFile } from "./openedFile"
import { OpenedPicture } from "./OpenedPicture"

interface MediaPreviewProps {
  readonly file: OpenedFile
  readonly onClose: () => void
}

const KINDS = {
  image: { close: "关闭图片", unavailable: "图片不可用" },
  video: { close: "关闭视频", unavailable: "视频不可用" },
  file: { close: "关闭", unavailable: "文件不可用" }
}

function Action({ action: { disabled = false, run, title } }: { readonly action: MediaAction }) {
  return (
    <Pressable
      accessibilityRole="button"
      disabled={disabled}
      onPress={run}
      className={joinClasses(
        "min-h-11 justify-center rounded-full border border-white/30 px-4 active:bg-white/20",
        disabled && "opacity-60"
      )}
    >
      <AppText className="text-sm text-white">{title}</AppText>
    </Pressable>
  )
}

interface ShownProps extends MediaPreviewProps {
  /** Null while it is being asked for. */
  readonly uri: string | null
  readonly unavailable?: string | undefined
  readonly onRetry: () => void
}

function Shown({ file, onClose, onRetry, unavailable, uri }: ShownProps) {
  const { kind, source } = file
  const [failedUri, setFailedUri] = useState<string | null>(null)
  const reason = unavailable ?? (uri !== null && uri === failedUri ? KINDS[kind].unavailable : undefined)
  if (reason !== undefined) {
    const retry = () => {
      setFailedUri(null)
      onRetry()
    }
    return (
      <View className="flex-1 items-center justify-center gap-4">
        <AppText className="text-base text-white">{reason}</AppText>
        <Pressable
          accessibilityRole="button"
          onPress={retry}
          className="min-h-11 justify-center rounded-full bg-white/20 px-6 active:opacity-60"
        >
          <AppText className="font-orvel-medium text-base text-white">重试</AppText>
        </Pressable>
      </View>
    )
  }
  if (uri === null) {
    return (
      <View className="flex-1 items-center justify-center">
        <ActivityIndicator color="white" />
      </View>
    )
  }
  const shown = { uri, name: source.name, onError: () => setFailedUri(uri) }
  return kind === "video" ? <MediaVideoPlayer {...shown} /> : <OpenedPicture {...shown} onClose={onClose} />
}

function OfComputer({ computerFile, ...props }: MediaPreviewProps & { readonly computerFile: ComputerFile }) {
  const { retry, state } = useComputerFileUrl(computerFile)
  const reason =
    state._tag !== "Failure"
      ? undefined
      : state.reason === "relay-only"
        ? RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE
        : KINDS[props.file.kind].unavailable
  return (
    <Shown
      {...props}
      uri={state._tag === "Success" ? state.url : null}
      unavailable={reason}
      onRetry={retry}
    />
  )
}

/** A picture or a video on all of the screen, with what can be done with it. */
export function MediaPreview({ file, onClose }: MediaPreviewProps) {
  const { kind, source } = file
  const { bottom, top } = useSafeAreaInsets()
  const actions = useMediaActions(source)
  const caption = mediaTitle(source)
  useEffect(() => Keyboard.dismiss(), [])
  return (
    <ModalWindow onBack={onClose} className="bg-black">
      <View
        accessibilityViewIsModal
        className="min-h-0 flex-1"
        style={{ paddingTop: top, paddingBottom: Math.max(bottom, 12) }}
      >
        <View className="flex-row items-center gap-2 py-1 pr-1 pl-4">
          <AppText
            accessibilityRole="header"
            aria-level={1}
            numberOfLines={2}
            className="min-w-0 flex-1 text-base text-white"
          >
            {source.name}
          </AppText>
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={KINDS[kind].close}
            onPress={onClose}
            className="h-11 w-11 items-center justify-center rounded-full active:bg-white/20"
          >
            <SymbolView name="xmark" size={20} tintColor="white" />
          </Pressable>
        </View>
        {caption !== undefined && (
          <ScrollView className="max-h-22 shrink-0 grow-0" contentContainerClassName="px-4 pb-2">
            <AppText selectable className="text-sm text-white/70">
              {caption}
            </AppText>
          </ScrollView>
        )}
        {"uri" in source ? (
          <Shown
            file={file}
            uri={normalizeNativeMarkdownUrl(source.uri)}
            onClose={onClose}
            onRetry={() => undefined}
          />
        ) : (
          <OfComputer file={file} computerFile={source} onClose={onClose} />
        )}
        <View className="flex-row flex-wrap justify-center gap-2 px-4 pt-3">
          {actions.map((action) => (
            <Action key={action.id} action={action} />
          ))}
        </View>
      </View>
    </ModalWindow>
  )
}
