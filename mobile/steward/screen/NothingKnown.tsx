import { useAtomValue } from "@effect/atom-react/Hooks"
import { View } from "react-native"
import { AddFirstComputer } from "../../pairing/AddFirstComputer"
import { assistantComputersAtom } from "../data/assistantComputers"
import { StewardText } from "../look/StewardText"

/** Shown while no computer has a steward, or none has ever answered. */
export function NothingKnown() {
  const isTooOld = useAtomValue(assistantComputersAtom).some((computer) => computer.isTooOld)
  return (
    <View className="flex-1 items-center justify-center gap-6 px-10">
      <StewardText size={15} color="fgSecondary" style={{ maxWidth: 360, textAlign: "center" }}>
        {isTooOld
          ? "当前连接的电脑版本较旧，升级梧岚桌面端后即可在手机直接对话。"
          : "连上电脑后，律师助理的对话、确认卡与跟进事项会同步显示在这里。"}
      </StewardText>
      <AddFirstComputer />
    </View>
  )
}
