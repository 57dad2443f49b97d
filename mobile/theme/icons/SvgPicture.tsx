import { SvgXml } from "react-native-svg"

interface SvgPictureProps {
  /** The whole drawing, as text. */
  readonly svg: string
  readonly size: number
  readonly accessibilityLabel: string
}

/** A drawing in colours of its own. Icons, which take the colour around them, are `LineIcon`s. */
export function SvgPicture({ accessibilityLabel, size, svg }: SvgPictureProps) {
  return (
    <SvgXml
      xml={svg}
      width={size}
      height={size}
      accessible
      accessibilityRole="image"
      accessibilityLabel={accessibilityLabel}
    />
  )
}
