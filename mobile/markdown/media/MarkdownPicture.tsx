import { use, useState } from "react"
import { Pressable, View } from "react-native"
import { useAssetUrlState } from "../../connection/assetUrls"
import { type AssetUrlState, RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE } from "../../connection/assetUrlState"
import { AppText } from "../../theme/text/AppText"
import { normalizeNativeMarkdownUrl } from "../links/destinations"
import { FileEntryIcon } from "../links/FileEntryIcon"
import { MediaActionsMenu } from "./MediaActionsMenu"
import { type MarkdownFiles, MarkdownFilesContext } from "./markdownFiles"
import { foreignHost, type MarkdownMediaSource, resolveMediaSource } from "./mediaSource"
import {
  PICTURE_UNAVAILABLE,
  PictureFrame,
  PictureNote,
  ThreadMarkdownImageView
} from "./ThreadMarkdownImageView"
import type { MediaActionsSource } from "./useMediaActions"

interface PictureProps {
  readonly alt: string | null
  readonly actionsSource: MediaActionsSource
}

/** Stays loaded as long as the app runs. */
const wanted = new Set<string>()

/**
 * A picture from elsewhere waits until the user asks for it: loading it tells that host who reads, and whatever somebody
 * got the agent to write into its address.
 */
function ForeignPicture({
  host,
  uri,
  ...picture
}: PictureProps & { readonly host: string; readonly uri: string }) {
  const [isWanted, setIsWanted] = useState(() => wanted.has(uri))
  if (isWanted) return <ThreadMarkdownImageView {...picture} uri={uri} />
  const load = () => {
    wanted.add(uri)
    setIsWanted(true)
  }
  return (
    <PictureFrame alt={picture.alt} actionsSource={null} size={null}>
      <Pressable
        accessibilityRole="button"
        onPress={load}
        className="h-full w-full items-center justify-center gap-1 active:opacity-60"
      >
        <PictureNote>{`来自 ${host} 的图片`}</PictureNote>
        <AppText className="font-orvel-medium text-sm">点按加载</AppText>
      </Pressable>
    </PictureFrame>
  )
}

const reasonOf = (reason: Extract<AssetUrlState, { _tag: "Failure" }>["reason"]) =>
  reason === "relay-only" ? RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE : PICTURE_UNAVAILABLE

interface ThreadMarkdownImageProps extends PictureProps {
  readonly files: MarkdownFiles
  readonly path: string
}

function ThreadMarkdownImage({ files, path, ...picture }: ThreadMarkdownImageProps) {
  const { environmentId, threadId } = files
  const state = useAssetUrlState(environmentId, { _tag: "media-file", threadId, path })
  return (
    <ThreadMarkdownImageView
      {...picture}
      uri={state._tag === "Success" ? state.url : null}
      unavailable={state._tag === "Failure" ? reasonOf(state.reason) : undefined}
      knownSize={state._tag === "Success" ? state.imageDimensions : null}
    />
  )
}

function Video({ name, ...menu }: { readonly name: string; readonly source: MediaActionsSource }) {
  return (
    <MediaActionsMenu {...menu} accessibilityLabel={name}>
      <View className="min-h-11 flex-row items-center gap-2 self-start rounded-[10px] bg-md-code-bg px-3">
        <FileEntryIcon path={name} />
        <AppText className="min-w-0 shrink text-sm">{name}</AppText>
      </View>
    </MediaActionsMenu>
  )
}

const actionsSourceOf = (
  { mimeType, name, reference, source }: MarkdownMediaSource,
  files: MarkdownFiles | null
): MediaActionsSource | null => {
  const file = { name, mimeType, reference }
  if (source._tag === "Direct") return { ...file, uri: source.uri }
  if (files === null) return null
  const { environmentId, threadId } = files
  return { ...file, environmentId, resource: { _tag: "media-file", threadId, path: source.path } }
}

/** A picture or video in a text. */
export function MarkdownPicture({ alt, href }: { readonly href: string; readonly alt: string | null }) {
  const files = use(MarkdownFilesContext)
  const media = resolveMediaSource(href, { imageEmbed: true, workspaceRoot: files?.workspaceRoot ?? null })
  const actionsSource = media && actionsSourceOf(media, files)
  if (media === null || actionsSource === null) {
    return (
      <ThreadMarkdownImageView alt={alt} actionsSource={null} uri={null} unavailable={PICTURE_UNAVAILABLE} />
    )
  }
  if (media.kind === "video") return <Video name={alt ?? media.name} source={actionsSource} />
  const { source } = media
  if (source._tag === "WorkspaceFile") {
    return <ThreadMarkdownImage alt={alt} actionsSource={actionsSource} files={files!} path={source.path} />
  }
  const uri = normalizeNativeMarkdownUrl(source.uri)
  const host = foreignHost(uri)
  return host === null ? (
    <ThreadMarkdownImageView alt={alt} actionsSource={actionsSource} uri={uri} />
  ) : (
    <ForeignPicture alt={alt} actionsSource={actionsSource} host={host} uri={uri} />
  )
}
