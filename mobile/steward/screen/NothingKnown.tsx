import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ReactNode } from "react"
import { View } from "react-native"
import { AddFirstComputer } from "../../connection/computers/AddFirstComputer"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { Button } from "../../theme/views/Button"
import { refreshAssistant } from "../data/assistantAtom"
import { assistantComputersAtom } from "../data/assistantComputers"
import { StewardText } from "../look/StewardText"
import { StewardWorkMark } from "../look/StewardWorkMark"

function Note({ children, text }: { readonly text: string; readonly children: ReactNode }) {
  return (
    <AfterAMoment>
      <StewardText size={15} color="fgSecondary" style={{ maxWidth: 360, textAlign: "center" }}>
        {text}
      </StewardText>
      {children}
    </AfterAMoment>
  )
}

interface NothingKnownProps {
  readonly isExpected?: boolean
  /** The computer that was asked and could not answer. */
  readonly failing?: string | null
}

/** Shown in place of a steward that has not answered yet: says whether it is loading, can't be reached, or does not exist. */
export function NothingKnown({ failing = null, isExpected = false }: NothingKnownProps) {
  const computers = useAtomValue(assistantComputersAtom)
  const isTooOld = computers.some((computer) => computer.isTooOld)
  const content = () => {
    if (failing !== null) {
      return (
        <Note text="电脑已连接，但没有取到律师助理的内容。">
          <Button look="quiet" label="重试" onPress={() => void refreshAssistant(failing)} />
        </Note>
      )
    }
    if (isExpected || computers.some(({ isComing }) => isComing)) return <StewardWorkMark size={26} />
    return (
      <Note
        text={
          isTooOld
            ? "当前连接的电脑版本较旧，升级梧岚桌面端后即可在手机直接对话。"
            : "连上电脑后，律师助理的对话、确认卡与跟进事项会同步显示在这里。"
        }
      >
        <AddFirstComputer />
      </Note>
    )
  }
  return <View className="flex-1 items-center justify-center gap-6 px-10">{content()}</View>
}
