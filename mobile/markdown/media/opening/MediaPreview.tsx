import { useState } from "react"
import { ActivityIndicator, Pressable, ScrollView, View } from "react-native"
import { RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE } from "../../../connection/assets/assetUrlState"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import type { ComputerFile } from "../computerFile"
import { useComputerFileUrl } from "../useComputerFileUrl"
import { mediaTitle, type MediaAction, useMediaActions } from "../useMediaActions"
import { MediaVideoPlayer } from "./MediaVideoPlayer"
import type { OpenedFile } from "./openedFile"
import { OpenedPicture } from "./OpenedPicture"
import { PreviewWindow } from "./PreviewWindow"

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
  const actions = useMediaActions(source)
  const caption = mediaTitle(source)
  return (
    <PreviewWindow title={source.name} closeLabel={KINDS[kind].close} ground="black" onClose={onClose}>
      {caption !== undefined && (
        <ScrollView className="max-h-22 shrink-0 grow-0" contentContainerClassName="px-4 pb-2">
          <AppText selectable className="text-sm text-white/70">
            {caption}
          </AppText>
        </ScrollView>
      )}
      {"uri" in source ? (
        <Shown file={file} uri={source.uri} onClose={onClose} onRetry={() => undefined} />
      ) : (
        <OfComputer file={file} computerFile={source} onClose={onClose} />
      )}
      <View className="flex-row flex-wrap justify-center gap-2 px-4 pt-3">
        {actions.map((action) => (
          <Action key={action.id} action={action} />
        ))}
      </View>
    </PreviewWindow>
  )
}
