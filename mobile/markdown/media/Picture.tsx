import { Image } from "react-native"
import type { Size } from "./displaySize"

export interface PictureProps {
  readonly uri: string
  readonly onLoad: (size: Size) => void
  readonly onError: () => void
  /** Nothing shows until it has loaded. */
  readonly isVisible: boolean
  /** Fills the whole box, whatever is cut off. */
  readonly isCut?: boolean | undefined
}

/** Fills the box that it stands in. What it shows is for that box to say. */
export function Picture({ isCut = false, isVisible, onError, onLoad, uri }: PictureProps) {
  return (
    <Image
      accessible={false}
      source={{ uri }}
      // A photograph from a camera takes 200 MB in full, and Android ends an app that draws so much.
      resizeMethod="resize"
      resizeMode={isCut ? "cover" : "contain"}
      className={`h-full w-full ${isVisible ? "" : "opacity-0"}`}
      onLoad={({ nativeEvent: { source } }) => onLoad(source)}
      onError={onError}
    />
  )
}
