import type { VeskoraCaseMaterial } from "@quarnix/contracts/product/caseMethods"
import { Pressable, View } from "react-native"
import { useIsPhoneOffline } from "../../../connection/environmentCatalog"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText, RowText } from "../../../theme/text/AppText"
import type { CalendarDate } from "../../../theme/time/calendarDate"
import { buildMaterialRowMeta } from "../../rules/caseMaterials"
import { MaterialThumb } from "./MaterialThumb"

export function MaterialRow({
  folder,
  isAway,
  isSaved,
  material,
  onPress,
  today
}: {
  readonly material: VeskoraCaseMaterial
  /** The folder that tells the paper from others of the same name. */
  readonly folder: string | undefined
  readonly isAway: boolean
  /** True if the phone has kept the paper. */
  readonly isSaved: boolean
  readonly today: CalendarDate
  readonly onPress: (material: VeskoraCaseMaterial) => void
}) {
  const { extension, name, version } = material
  const isPhoneOffline = useIsPhoneOffline()
  const { disabled, subline } = buildMaterialRowMeta(material, {
    folder,
    isAway,
    isPhoneOffline,
    isSaved,
    today
  })
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={[name, subline].filter(Boolean).join("，")}
      disabled={disabled}
      onPress={() => onPress(material)}
      className={joinClasses(
        "min-h-16 flex-row items-center gap-3 px-4 active:bg-subtle",
        disabled && "opacity-50"
      )}
    >
      <MaterialThumb extension={extension} />
      <View className="min-h-16 min-w-0 flex-1 flex-row items-center gap-3 border-b border-separator py-2">
        <View className="min-w-0 flex-1 gap-0.5">
          <View className="flex-row items-center gap-2">
            <RowText lines={2} className="min-w-0 shrink font-orvel-medium text-base">
              {name}
            </RowText>
            {version !== null && (
              <View className="rounded bg-subtle px-1.5">
                <AppText className="text-2xs tabular-nums text-foreground-muted">{`v${version}`}</AppText>
              </View>
            )}
          </View>
          {subline !== "" && (
            <RowText className="text-xs tabular-nums text-foreground-muted">{subline}</RowText>
          )}
        </View>
        {!isSaved && (
          <SymbolView name="icloud.and.arrow.down" size={16} tintColorClassName="accent-icon-subtle" />
        )}
      </View>
    </Pressable>
  )
}
