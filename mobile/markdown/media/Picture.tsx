import { useState } from "react"
import { Image } from "react-native"
import { writePictureBeginning } from "../../platform/media/pictureBeginning"
import type { ComputerFile } from "./computerFile"
import { isLongPicture, type Size, TILE_RATIO } from "./displaySize"
import { drawInTurn } from "./thumbnails/loadThumbnail"
import { useThumbnail } from "./thumbnails/useThumbnail"

export interface PictureProps {
  readonly uri: string
  readonly onLoad: (size: Size) => void
  readonly onError: () => void
  /** False until the picture has loaded, so that no half of it is seen. */
  readonly isVisible: boolean
  /** True to fill the whole box and cut off what has no room. Of a long picture, the beginning is shown. */
  readonly isCut?: boolean | undefined
  /** The picture's file, if it comes from a computer. */
  readonly file?: ComputerFile | undefined
  /** Loads every pixel, so that the user can zoom in. Only for a picture that `canBeWhole`. */
  readonly isWhole?: boolean | undefined
}

/** These pixels take 64 MB. Android ends an app that draws much more, and can't draw sides longer than `LONGEST_SIDE`. */
const MOST_POINTS = 16_000_000
const LONGEST_SIDE = 8000

export const canBeWhole = ({ height, width }: Size): boolean =>
  height * width <= MOST_POINTS && Math.max(height, width) <= LONGEST_SIDE

export const sizeOfPicture = (uri: string): Promise<Size> => Image.getSize(uri)

/** A picture that fills its parent, which has to describe it to screen readers. */
export function Picture(props: PictureProps) {
  const { file, isCut = false, isVisible, isWhole = false, onError, onLoad, uri } = props
  const [isLong, setIsLong] = useState(false)
  // Each version of a picture has an address of its own on this phone, and its own beginning.
  const version = file && { ...file, mentionedIn: uri }
  const beginning = useThumbnail(
    isCut && isLong && version ? version : null,
    (thumbnail) => drawInTurn(() => writePictureBeginning(uri, TILE_RATIO, thumbnail)),
    async () => uri
  )
  return (
    <Image
      accessible={false}
      source={{ uri: beginning ?? uri }}
      // "resize" reads the picture for the size of its box, and at most 2048 pixels high or wide: too few for a long picture.
      resizeMethod={isWhole ? "none" : "resize"}
      resizeMode={isCut ? "cover" : "contain"}
      className={`h-full w-full ${isVisible ? "" : "opacity-0"}`}
      onLoad={({ nativeEvent: { source } }) => {
        if (beginning !== null) return
        setIsLong(isLongPicture(source))
        onLoad(source)
      }}
      onError={onError}
    />
  )
}
