import {
  MAX_SIDEBAR_AUTO_SETTLE_AFTER_DAYS as MAX,
  MIN_SIDEBAR_AUTO_SETTLE_AFTER_DAYS as MIN
} from "@quarnix/contracts/settings/serverSettings"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { DialogWindow } from "../../theme/overlays/DialogWindow"
import { ChoiceChips } from "../../theme/pickers/ChoiceChips"
import { useAfterTyping } from "../../theme/presses/useAfterTyping"
import { AppText } from "../../theme/text/AppText"
import { AppTextInput } from "../../theme/text/AppTextInput"
import { Button } from "../../theme/views/Button"
import { parseAutoSettleDaysDraft } from "./autoSettleDays"

const AUTO_SETTLE_DAY_CHOICES = [3, 7, 14, 30] as const

interface AutoSettleDaysModalProps {
  readonly visible: boolean
  /** The saved number of days. Null if conversations are put away only by hand. */
  readonly currentDays: number | null
  readonly onClose: () => void
  readonly onSave: (days: number | null) => void
}

const OFF = "off"

const CHOICES = [
  { value: OFF, label: "关闭", spoken: "关闭自动收起" },
  ...AUTO_SETTLE_DAY_CHOICES.map((days) => ({
    value: `${days}`,
    label: `${days} 天`,
    spoken: `${days} 天后`
  }))
]

function Choices({ currentDays, onClose, onSave }: Omit<AutoSettleDaysModalProps, "visible">) {
  const [text, setText] = useState(currentDays === null ? "" : `${currentDays}`)
  const [isWrong, setIsWrong] = useState(false)
  const choose = (days: number | null) => {
    onSave(days)
    onClose()
  }
  const confirm = () => {
    const days = parseAutoSettleDaysDraft(text, MIN, MAX)
    if (days === null) setIsWrong(true)
    else choose(days)
  }
  return (
    <View className="gap-4 px-5">
      <View className="gap-1">
        <AppText accessibilityRole="header" className="font-orvel-bold text-lg">
          长时间无活动自动收起
        </AppText>
        <AppText className="text-sm text-foreground-muted">
          超过设定天数没有新活动时，自动将侧栏会话收起。
        </AppText>
      </View>
      <ChoiceChips
        name="长时间无活动自动收起"
        choices={CHOICES}
        chosen={currentDays === null ? OFF : `${currentDays}`}
        onChoose={(value) => choose(value === OFF ? null : Number(value))}
      />
      <View className="gap-2">
        <View className="flex-row items-center gap-2">
          <AppTextInput
            accessibilityLabel="自定义天数"
            placeholder={`自定义天数（${MIN}–${MAX}）`}
            keyboardType="number-pad"
            returnKeyType="done"
            value={text}
            onChangeText={(typed) => {
              setText(typed)
              setIsWrong(false)
            }}
            onSubmitEditing={confirm}
            className="min-w-0 flex-1"
          />
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="应用自定义天数"
            onPress={useAfterTyping(confirm)}
            className="min-h-11 justify-center rounded-full bg-primary px-5 active:opacity-70"
          >
            <AppText className="font-orvel-bold text-sm text-primary-foreground">确定</AppText>
          </Pressable>
        </View>
        {isWrong && (
          <AppText accessibilityLiveRegion="polite" className="text-sm text-danger-foreground">
            {`请输入 ${MIN} 到 ${MAX} 之间的整数。`}
          </AppText>
        )}
      </View>
      <Button look="quiet" label="取消" onPress={onClose} />
    </View>
  )
}

/** Begins with the saved value whenever it opens, and when that changes meanwhile. */
export function AutoSettleDaysModal({ visible, ...choices }: AutoSettleDaysModalProps) {
  return (
    visible && (
      <DialogWindow backdropLabel="关闭弹窗" onBack={choices.onClose} className="max-w-[360px]">
        <Choices key={choices.currentDays} {...choices} />
      </DialogWindow>
    )
  )
}
