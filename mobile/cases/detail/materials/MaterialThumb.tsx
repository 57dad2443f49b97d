import { View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { classifyMaterialThumb, type MaterialThumb as Thumb } from "../../rules/materialThumb"

const LINE = "h-px bg-foreground-tertiary opacity-60"

const Lines = () => (
  <View className="gap-1 px-1.5 pt-2">
    <View className={LINE} />
    <View className={LINE} />
    <View className={LINE} />
    <View className={`${LINE} w-1/2`} />
  </View>
)

const Grid = () => (
  <View className="flex-row flex-wrap px-1 pt-1.5">
    {Array.from({ length: 9 }, (_, cell) => (
      <View key={cell} className="h-1.5 w-1/3 border-[0.5px] border-foreground-tertiary opacity-60" />
    ))}
  </View>
)

const Picture = () => <View className="flex-1 bg-subtle-strong" />

const DRAWINGS: Readonly<Record<Thumb["variant"], () => React.JSX.Element>> = {
  lines: Lines,
  grid: Grid,
  picture: Picture
}

/** A page in small, which stands for the kind of a file. */
export function MaterialThumb({ extension }: { readonly extension: string }) {
  const { badge, variant } = classifyMaterialThumb(extension)
  const Drawing = DRAWINGS[variant]
  return (
    <View aria-hidden className="h-11 w-9 overflow-hidden rounded-md border border-border bg-card">
      <Drawing />
      <View className="absolute bottom-1 left-0 rounded-r bg-foreground px-1">
        <AppText
          allowFontScaling={false}
          numberOfLines={1}
          className="font-orvel-bold text-[8px] leading-[11px] text-screen"
        >
          {badge}
        </AppText>
      </View>
    </View>
  )
}
