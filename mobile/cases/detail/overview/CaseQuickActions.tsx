import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { maps } from "../../../platform/exchange/maps"
import { firstCallableCourtPhone } from "../../rules/phoneDial"
import { QuickActionCard } from "../QuickActionCard"
import { call } from "./call"

/** The buttons that a lawyer needs most on the way to the court. */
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
      <QuickActionCard
        icon="phone"
        label="拨法院"
        onPress={phone === null ? undefined : () => void call(phone)}
      />
      <QuickActionCard
        icon="location"
        label="导航"
        onPress={court === "" ? undefined : () => void maps.show(court).catch(() => undefined)}
      />
      <QuickActionCard
        icon="camera"
        label="拍材料"
        onPress={() =>
          navigation.navigate("ImageProcessing", { environmentId, projectId: overview.projectId })
        }
      />
      <QuickActionCard icon="bubble.left" label="问本案" onPress={onAsk} />
    </View>
  )
}
