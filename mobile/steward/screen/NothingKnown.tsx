import { useAtomValue } from "@effect/atom-react/Hooks"
import { View } from "react-native"
import { AddFirstComputer } from "../../pairing/AddFirstComputer"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { assistantComputersAtom } from "../data/assistantComputers"
import { StewardText } from "../look/StewardText"
import { StewardWorkMark } from "../look/StewardWorkMark"

/** In place of a steward that has not been heard of: it is on its way, or no computer has one, or none was ever there. */
export function NothingKnown({ isExpected = false }: { readonly isExpected?: boolean }) {
  const computers = useAtomValue(assistantComputersAtom)
  const isTooOld = computers.some((computer) => computer.isTooOld)
  return (
    <View className="flex-1 items-center justify-center gap-6 px-10">
      {isExpected || computers.some(({ isComing }) => isComing) ? (
        <StewardWorkMark size={26} />
      ) : (
        <AfterAMoment>
          <StewardText size={15} color="fgSecondary" style={{ maxWidth: 360, textAlign: "center" }}>
            {isTooOld
              ? "当前连接的电脑版本较旧，升级梧岚桌面端后即可在手机直接对话。"
              : "连上电脑后，律师助理的对话、确认卡与跟进事项会同步显示在这里。"}
          </StewardText>
          <AddFirstComputer />
        </AfterAMoment>
      )}
    </View>
  )
}
