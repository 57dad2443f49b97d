import { View } from "react-native"
import { StewardText } from "../look/StewardText"

/** For whoever has no computer, or one that has never answered. */
export function NothingKnown() {
  return (
    <View className="flex-1 items-center justify-center px-10">
      <StewardText size={15} color="fgSecondary" style={{ maxWidth: 360, textAlign: "center" }}>
        连上电脑后，律师助理的对话、确认卡与跟进事项会同步显示在这里。
      </StewardText>
    </View>
  )
}
