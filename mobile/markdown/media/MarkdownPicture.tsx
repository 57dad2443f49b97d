import { type ReactNode, use, useState } from "react"
import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { MarkdownFilesContext } from "./markdownFiles"
import { foreignPlace, resolveMediaSource } from "./mediaSource"
import { actionsSourceOf } from "./opening/openedFile"
import { ThreadMarkdownImage } from "./ThreadMarkdownImage"
import {
  PICTURE_UNAVAILABLE,
  PictureFrame,
  PictureNote,
  ThreadMarkdownImageView
} from "./ThreadMarkdownImageView"
import { type MediaActionsSource, nameOfSource } from "./useFileShare"
import { VideoTile } from "./VideoTile"

/** The pictures from elsewhere that the user has loaded. They load by themselves from then on, until the app is closed. */
const wanted = new Set<string>()

interface ForeignPictureProps {
  readonly alt: string | null
  readonly place: string
  readonly source: MediaActionsSource
  /** The picture itself, which loads as soon as it is rendered. */
  readonly children: ReactNode
}

/** A picture from elsewhere waits until the user asks for it. */
function ForeignPicture({ alt, children, place, source }: ForeignPictureProps) {
  const name = nameOfSource(source)
  const [isWanted, setIsWanted] = useState(() => wanted.has(name))
  if (isWanted) return children
  const load = () => {
    wanted.add(name)
    setIsWanted(true)
  }
  // Latin letters stand a little apart from Chinese ones.
  const from = /^[ -~]+$/.test(place) ? `来自 ${place} 的图片` : `来自${place}的图片`
  return (
    <PictureFrame alt={alt} size={null} actionsSource={source} label={`${from}，点按加载`} onPress={load}>
      <View className="items-center gap-1">
        <PictureNote>{from}</PictureNote>
        <AppText className="font-orvel-medium text-sm">点按加载</AppText>
      </View>
    </PictureFrame>
  )
}

/** A picture or video in a text. */
export function MarkdownPicture({ alt, href }: { readonly href: string; readonly alt: string | null }) {
  const files = use(MarkdownFilesContext)
  const media = resolveMediaSource(href, { imageEmbed: true, workspaceRoot: files?.workspaceRoot ?? null })
  const source = media && actionsSourceOf(media, files)
  if (media === null || source === null) {
    return <ThreadMarkdownImageView alt={alt} uri={null} unavailable={PICTURE_UNAVAILABLE} />
  }
  if (media.kind === "video") return <VideoTile source={alt === null ? source : { ...source, name: alt }} />
  const place = foreignPlace(media.reference)
  const picture =
    "resource" in source ? (
      <ThreadMarkdownImage key={nameOfSource(source)} alt={alt} source={source} />
    ) : (
      <ThreadMarkdownImageView alt={alt} actionsSource={source} uri={source.uri} />
    )
  return place === null ? (
    picture
  ) : (
    <ForeignPicture key={nameOfSource(source)} alt={alt} place={place} source={source}>
      {picture}
    </ForeignPicture>
  )
}
