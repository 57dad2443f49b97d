import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { useNavigation } from "@react-navigation/native"
import { Pressable, View } from "react-native"
import { maps } from "../../../platform/exchange/maps"
import { SymbolView } from "../../../theme/icons/SymbolView"
import type { SymbolName } from "../../../theme/icons/symbolIcons"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { firstCallableCourtPhone } from "../../rules/phoneDial"
import { call } from "./call"

function QuickAction({
  icon,
  label,
  onPress
}: {
  readonly icon: SymbolName
  readonly label: string
  /** Left out for what this case does not allow. */
  readonly onPress: (() => void) | undefined
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={onPress === undefined}
      onPress={onPress}
      className={joinClasses(
        "min-h-16 min-w-0 flex-1 items-center justify-center gap-1.5 rounded-2xl bg-card px-1 py-2.5 active:opacity-70",
        onPress === undefined && "opacity-40"
      )}
    >
      <SymbolView name={icon} size={20} tintColorClassName="accent-icon" />
      <AppText numberOfLines={1} className="font-orvel-medium text-sm">
        {label}
      </AppText>
    </Pressable>
  )
}

/** What is done most on the way to the court. */
export function CaseQuickActions({
  environmentId,
  onAsk,
  overview
}: {
  readonly environmentId: string
  readonly overview: VeskoraCaseOverview
  readonly onAsk: () => void
}) {
  const navigation = useNavigation()
  const phone = firstCallableCourtPhone(overview.courtContacts)
  const court = overview.court?.trim() ?? ""
  return (
    <View className="mt-4 flex-row gap-2">
      <QuickAction
        icon="phone"
        label="拨法院"
        onPress={phone === null ? undefined : () => void call(phone)}
      />
      <QuickAction
        icon="location"
        label="导航"
        onPress={court === "" ? undefined : () => void maps.show(court).catch(() => undefined)}
      />
      <QuickAction
        icon="camera"
        label="拍材料"
        onPress={() =>
          navigation.navigate("ImageProcessing", { environmentId, projectId: overview.projectId })
        }
      />
      <QuickAction icon="bubble.left" label="问本案" onPress={onAsk} />
    </View>
  )
}
