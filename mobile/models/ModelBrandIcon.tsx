import { View } from "react-native"
import { useUniwindTheme } from "../theme/appearance/appearance"
import { AppText } from "../theme/text/AppText"
import { BRAND_ARTWORK } from "./brandArtwork"
import { BrandPicture } from "./BrandPicture"
import { genericTile, modelBrand, modelBrandIconColor } from "./modelBrand"

export interface BrandedModel {
  readonly slug: string
  readonly label: string
}

function LetterTile({ name, size }: { readonly name: string; readonly size: number }) {
  const { color, letter } = genericTile(name)
  return (
    <View
      accessible
      accessibilityRole="image"
      accessibilityLabel="自定义模型"
      className="items-center justify-center"
      style={{ width: size, height: size, borderRadius: 4, backgroundColor: color }}
    >
      <AppText
        allowFontScaling={false}
        className="font-orvel-semibold"
        style={{ color: "#FFFFFF", fontSize: Math.round(size * 0.58), lineHeight: size }}
      >
        {letter}
      </AppText>
    </View>
  )
}

/** Tells models apart at a glance: the logo of whoever makes or runs it. */
export function ModelBrandIcon({ model, size }: { readonly model: BrandedModel; readonly size: number }) {
  const foreground = useUniwindTheme()["--color-foreground"]
  const { label, slug } = model
  const brand = modelBrand(slug, label)
  const artwork = BRAND_ARTWORK[brand]
  if (artwork === undefined) return <LetterTile name={label || slug} size={size} />
  const color = modelBrandIconColor(brand, foreground) ?? foreground
  return <BrandPicture artwork={artwork} size={size} color={color} />
}
