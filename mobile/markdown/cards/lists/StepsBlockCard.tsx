import { useState } from "react"
import { View } from "react-native"
import { useUniwindTheme } from "../../../theme/appearance/appearance"
import { LineIcon } from "../../../theme/icons/LineIcon"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { plainInlineText } from "../../blocks/inlineMarks"
import type { StepItem } from "../../blocks/kinds/steps"
import { BlockFooterAction } from "../actions/BlockFooterAction"
import { CalendarPickerModal, type CalendarPickerResult } from "../actions/CalendarPickerModal"
import { ItemActionRow } from "../actions/ItemActionRow"
import { ItemMarkChip } from "../actions/ItemMarkChip"
import type { CardProps, ItemProps } from "../cardProps"
import { useBlockAction, useRichBlockHost } from "../host/richBlockHost"
import { RichCard, RichCardTitle, RichInlineText } from "../RichCard"
import { ItemTexts } from "./ItemTexts"

/** Time for the picker to fade out. The action waits for that, as the computer's answer may open a dialog of its own. */
const PICKER_GONE_MS = 360

function StepMark({ done, number }: { readonly done: boolean; readonly number: number }) {
  const colours = useUniwindTheme()
  return (
    <View
      accessible
      accessibilityLabel={done ? "已完成" : `第 ${number} 步`}
      className={joinClasses(
        "h-[22px] w-[22px] items-center justify-center rounded-full",
        done ? "bg-adaptive-emerald-600-400" : "bg-subtle"
      )}
    >
      {done ? (
        <LineIcon name="sf_checkmark" size={12} color={colours["--color-card"]} />
      ) : (
        <AppText style={{ fontVariant: ["tabular-nums"] }} className="font-orvel-bold text-xs">
          {number}
        </AppText>
      )}
    </View>
  )
}

interface StepProps extends ItemProps<StepItem> {
  readonly number: number
}

function StepItemView({ context, item, number }: StepProps) {
  const { deadline, detail, done, place, title } = item
  const state = useBlockAction(context, "calendar", place)
  const host = useRichBlockHost()
  /** When the deadline was written. Null unless the user is picking a day. */
  const [written, setWritten] = useState<Date | null>(null)
  const [picked, setPicked] = useState<CalendarPickerResult | null>(null)
  return (
    <>
      <ItemActionRow
        title={title}
        action="calendar"
        state={state}
        onChoose={() => setWritten(host?.writtenAt(context.messageId) ?? null)}
      >
        <View className="flex-row gap-3">
          <View className={joinClasses(done && "opacity-60")}>
            <StepMark done={done} number={number} />
          </View>
          <View className="min-w-0 flex-1">
            <ItemTexts title={title} detail={detail} dimmed={done}>
              {deadline !== null && (
                <RichInlineText
                  text={deadline}
                  prefix={"期限\u3000"}
                  className="text-sm text-foreground-muted"
                />
              )}
            </ItemTexts>
            <ItemMarkChip state={state} />
          </View>
        </View>
      </ItemActionRow>
      {written !== null && (
        <CalendarPickerModal
          stepTitle={plainInlineText(title)}
          deadline={deadline && plainInlineText(deadline)}
          written={written}
          before={picked}
          onCancel={() => setWritten(null)}
          onConfirm={(result) => {
            setWritten(null)
            setPicked(result)
            state.run(result, PICKER_GONE_MS)
          }}
        />
      )}
    </>
  )
}

export function StepsBlockCard({ block, context }: CardProps<"steps">) {
  return (
    <RichCard>
      {block.title !== null && <RichCardTitle className="mb-3">{block.title}</RichCardTitle>}
      <View className="gap-2">
        {block.items.map((item, index) => (
          <StepItemView key={index} item={item} number={index + 1} context={context} />
        ))}
      </View>
      <BlockFooterAction context={context} action="task" />
    </RichCard>
  )
}
