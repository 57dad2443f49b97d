import { useState } from "react"
import { ActivityIndicator, Pressable, ScrollView, View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { openAddress } from "../../links/openAddress"
import type { ComputerFile } from "../computerFile"
import { useComputerFileUrl } from "../useComputerFileUrl"
import type { MediaActionsSource } from "../useFileShare"
import { mediaTitle, type MediaAction, useMediaActions } from "../useMediaActions"
import { IsSharingContext, MediaVideoPlayer } from "./MediaVideoPlayer"
import type { OpenedFile } from "./openedFile"
import { OpenedPicture } from "./OpenedPicture"
import { PdfHandover } from "./PdfHandover"
import { PreviewWindow } from "./PreviewWindow"

interface MediaPreviewProps {
  readonly file: OpenedFile
  readonly onClose: () => void
}

const KINDS = {
  image: { close: "关闭图片", unavailable: "图片不可用" },
  video: { close: "关闭视频", unavailable: "视频不可用" },
  pdf: { close: "关闭", unavailable: "文件不可用" },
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

function WayOn({
  label,
  name = label,
  onPress
}: {
  readonly label: string
  /** What screen readers say. */
  readonly name?: string
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={name}
      onPress={onPress}
      className="min-h-11 justify-center rounded-full bg-white/20 px-6 active:opacity-60"
    >
      <AppText className="font-orvel-medium text-base text-white">{label}</AppText>
    </Pressable>
  )
}

interface ShownProps extends MediaPreviewProps {
  /** The file's address, or null until it is known. */
  readonly uri: string | null
  readonly unavailable?: string | undefined
  readonly progress?: string | null
  readonly onRetry: () => void
}

function Shown({ file, onClose, onRetry, progress = null, unavailable, uri }: ShownProps) {
  const { kind, source } = file
  const [failure, setFailure] = useState<{ readonly uri: string; readonly reason: string } | null>(null)
  const reason = unavailable ?? (failure?.uri === uri ? failure?.reason : undefined)
  if (reason !== undefined) {
    const retry = () => {
      setFailure(null)
      onRetry()
    }
    const { reference } = source
    return (
      <View className="flex-1 items-center justify-center gap-4 px-6">
        {unavailable !== undefined && (
          <AppText className="font-orvel-bold text-xl text-white">无法打开预览</AppText>
        )}
        <AppText className="text-base text-white">{reason}</AppText>
        <WayOn label="重试" name={kind === "video" ? "重试视频" : "重试"} onPress={retry} />
        {reference?.kind === "url" && (
          <WayOn
            label="在浏览器中打开"
            onPress={() => {
              openAddress(reference.url)
              onClose()
            }}
          />
        )}
      </View>
    )
  }
  if (uri === null) {
    return (
      <View className="flex-1 items-center justify-center gap-4 px-6">
        <ActivityIndicator color="white" />
        {progress !== null && (
          <AppText className="text-center text-base text-white tabular-nums">{progress}</AppText>
        )}
      </View>
    )
  }
  const { name, startsAt } = source
  const fail = (why: string) => setFailure({ uri, reason: why })
  if (kind === "pdf") return <PdfHandover uri={uri} name={name} onOpened={onClose} onError={fail} />
  const shown = { uri, name, onError: () => fail(KINDS[kind].unavailable) }
  return kind === "video" ? (
    <MediaVideoPlayer {...shown} startsAt={startsAt} />
  ) : (
    <OpenedPicture {...shown} onClose={onClose} />
  )
}

interface OfComputerProps extends MediaPreviewProps {
  readonly source: MediaActionsSource & ComputerFile
}

function OfComputer({ source, ...props }: OfComputerProps) {
  const { progress, retry, unavailable, url, why } = useComputerFileUrl(source)
  return <Shown {...props} uri={url} progress={progress} unavailable={unavailable && why} onRetry={retry} />
}

/** A picture or a video on all of the screen, or a PDF on its way, with what can be done with it. */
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
      <IsSharingContext value={actions.some(({ disabled }) => disabled)}>
        {"uri" in source ? (
          <Shown file={file} uri={source.uri} onClose={onClose} onRetry={() => undefined} />
        ) : (
          <OfComputer file={file} source={source} onClose={onClose} />
        )}
      </IsSharingContext>
      <View className="flex-row flex-wrap justify-center gap-2 px-4 pt-3">
        {actions.map((action) => (
          <Action
            key={action.id}
            action={
              kind === "video" && action.id === "save" && !action.disabled
                ? { ...action, title: "保存或分享视频" }
                : action
            }
          />
        ))}
      </View>
    </PreviewWindow>
  )
}
