import { use, useState } from "react"
import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { normalizeNativeMarkdownUrl } from "../links/destinations"
import { ComputerPicture } from "./ComputerPicture"
import { MarkdownFilesContext } from "./markdownFiles"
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
  if ("resource" in actionsSource) return <ComputerPicture alt={alt} source={actionsSource} />
  const uri = normalizeNativeMarkdownUrl(actionsSource.uri)
  const host = foreignHost(uri)
  return host === null ? (
    <ThreadMarkdownImageView alt={alt} actionsSource={actionsSource} uri={uri} />
  ) : (
    <ForeignPicture alt={alt} actionsSource={actionsSource} host={host} uri={uri} />
  )
}
