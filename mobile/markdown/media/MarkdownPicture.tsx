import { use, useState } from "react"
import { View } from "react-native"
import { useAssetUrlState } from "../../connection/assetUrls"
import { type AssetUrlState, RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE } from "../../connection/assetUrlState"
import { AppText } from "../../theme/text/AppText"
import { normalizeNativeMarkdownUrl } from "../links/destinations"
import { type MarkdownFiles, MarkdownFilesContext } from "./markdownFiles"
import { foreignHost, resolveMediaSource } from "./mediaSource"
import { actionsSourceOf } from "./opening/openedFile"
import {
  PICTURE_UNAVAILABLE,
  PictureFrame,
  PictureNote,
  ThreadMarkdownImageView
} from "./ThreadMarkdownImageView"
import type { MediaActionsSource } from "./useFileShare"
import { VideoTile } from "./VideoTile"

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
    <PictureFrame alt={picture.alt} size={null} label={`来自 ${host} 的图片，点按加载`} onPress={load}>
      <View className="items-center gap-1">
        <PictureNote>{`来自 ${host} 的图片`}</PictureNote>
        <AppText className="font-orvel-medium text-sm">点按加载</AppText>
      </View>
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

/** A picture or video in a text. */
export function MarkdownPicture({ alt, href }: { readonly href: string; readonly alt: string | null }) {
  const files = use(MarkdownFilesContext)
  const media = resolveMediaSource(href, { imageEmbed: true, workspaceRoot: files?.workspaceRoot ?? null })
  const actionsSource = media && actionsSourceOf(media, files)
  if (media === null || actionsSource === null) {
    return <ThreadMarkdownImageView alt={alt} uri={null} unavailable={PICTURE_UNAVAILABLE} />
  }
  if (media.kind === "video") {
    return <VideoTile source={alt === null ? actionsSource : { ...actionsSource, name: alt }} />
  }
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
