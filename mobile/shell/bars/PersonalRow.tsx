import { useNavigation } from "@react-navigation/native"
import { Pressable, View } from "react-native"
import { displayGreetingName } from "../../account/preferredName"
import { usePreferredName } from "../../account/preferredNameStore"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useInitial } from "../../frame/MainTabTopBar"
import { railComputerStatus } from "../../frame/railComputerStatus"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { openSettings } from "../../theme/views/openSettings"
import { COMPACT_RAIL_ITEM, FULL_RAIL_ITEM, RAIL_ITEM, RailLabel } from "./LeftRail"

/** The user's name and the state of the computers. Leads to the settings. */
export function PersonalRow({ compact }: { readonly compact: boolean }) {
  const navigation = useNavigation()
  const name = displayGreetingName(usePreferredName()) ?? "我的"
  const initial = useInitial()
  const status = railComputerStatus(useTabEnvironments())
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${name}，${status}`}
      onPress={() => openSettings(navigation)}
      className={joinClasses(
        RAIL_ITEM,
        compact
          ? `${COMPACT_RAIL_ITEM} h-[52px]`
          : `${FULL_RAIL_ITEM} h-[60px] rounded-none border-t border-border-subtle pt-2`
      )}
    >
      <View className="h-[30px] w-[30px] items-center justify-center rounded-full bg-foreground">
        <AppText allowFontScaling={false} className="font-orvel-bold text-screen" style={{ fontSize: 13 }}>
          {initial}
        </AppText>
      </View>
      {!compact && (
        <View className="min-w-0 flex-1">
          <RailLabel compact={false}>{name}</RailLabel>
          <AppText
            allowFontScaling={false}
            numberOfLines={1}
            className="text-foreground-muted"
            style={{ fontSize: 11 }}
          >
            {status}
          </AppText>
        </View>
      )}
    </Pressable>
  )
}
