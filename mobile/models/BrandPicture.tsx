import { SvgPicture } from "../theme/icons/SvgPicture"
import type { BrandArtwork } from "./brandArtwork"

interface BrandPictureProps {
  readonly artwork: BrandArtwork
  readonly size: number
  /** The colour for a logo in one tone. */
  readonly color: string
}

export function BrandPicture({ artwork, color, size }: BrandPictureProps) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" color="${color}">${artwork.body}</svg>`
  return <SvgPicture svg={svg} size={size} accessibilityLabel={artwork.label} />
}
