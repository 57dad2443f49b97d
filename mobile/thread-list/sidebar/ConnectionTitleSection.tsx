import { View } from "react-native"
import { brandTitleOffset, CompactBrandTitle } from "../../theme/brand/CompactBrandTitle"
import { showTopToast } from "../../theme/overlays/topToast"
import { ConnectionStatus } from "./ConnectionStatus"

const STATES = [
  { label: "正在重新连接 李律师办公室的工作站（三楼档案室旁边）", showsProgress: true },
  { label: "当前处于离线状态", showsProgress: false }
]

const press = () => showTopToast("已按下")

export function ConnectionTitleSection() {
  return (
    <View className="items-start gap-4">
      <CompactBrandTitle />
      {STATES.flatMap((presentation) =>
        (["navbar", "pageTitle"] as const).map((size) => (
          <ConnectionStatus
            key={`${presentation.label} ${size}`}
            presentation={presentation}
            size={size}
            statusOffset={brandTitleOffset()}
            onPress={press}
          />
        ))
      )}
    </View>
  )
}
