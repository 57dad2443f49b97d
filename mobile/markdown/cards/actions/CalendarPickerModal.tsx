import { useState } from "react"
import { ScrollView, View } from "react-native"
import { DialogWindow } from "../../../theme/overlays/DialogWindow"
import { MonthCalendar } from "../../../theme/pickers/MonthCalendar"
import { AppText } from "../../../theme/text/AppText"
import { type CalendarDate, formatDateDisplay, weekdayLabel } from "../../../theme/time/calendarDate"
import { useMidnight } from "../../../theme/time/useNow"
import { Button } from "../../../theme/views/Button"
import { ThemedSwitch } from "../../../theme/views/ThemedSwitch"
import { CALENDAR_REMINDER_OFFSETS } from "../../blocks/blockActions"
import { defaultCalendarDate } from "../../blocks/deadlineDate"

export interface CalendarPickerResult {
  readonly date: string
  /** When to remind the user, in minutes before the day. */
  readonly reminderOffsets: ReadonlyArray<number>
}

export interface CalendarPickerModalProps {
  readonly stepTitle: string
  /** The deadline in the agent's words. The day that they mean is preselected; none is if they leave it open. */
  readonly deadline: string | null
  readonly written: Date
  /** What the user picked last time, if that has not reached the computer. It is then preselected. */
  readonly before: CalendarPickerResult | null
  readonly onCancel: () => void
  readonly onConfirm: (result: CalendarPickerResult) => void
}

const REMINDER = "提前 1 天提醒"

const dayName = (date: CalendarDate): string => `${formatDateDisplay(date)} ${weekdayLabel(date)}`

/** Asks on which day a step goes into the calendar, for as long as it is mounted. */
export function CalendarPickerModal({
  before,
  deadline,
  onCancel,
  onConfirm,
  stepTitle,
  written
}: CalendarPickerModalProps) {
  const now = new Date(useMidnight())
  const [chosen, setChosen] = useState<CalendarDate | null>(before?.date ?? null)
  const date = chosen ?? defaultCalendarDate(deadline, now, written)
  const [reminds, setReminds] = useState(before === null || before.reminderOffsets.length > 0)
  return (
    <DialogWindow
      backdropLabel="关闭加入日程"
      onBack={onCancel}
      className="max-h-[94%] max-w-[380px] px-3 pt-4 pb-3"
    >
      <ScrollView>
        <View className="gap-1 px-2">
          <AppText accessibilityRole="header" className="font-orvel-bold text-lg">
            加入日程
          </AppText>
          <AppText numberOfLines={2} className="text-base text-foreground-secondary">
            {stepTitle}
          </AppText>
          {deadline !== null && (
            <AppText numberOfLines={2} className="text-sm text-foreground-muted">
              期限原话：{deadline}
            </AppText>
          )}
        </View>
        <MonthCalendar chosen={date} onChoose={setChosen} nameOf={dayName} />
        <AppText accessibilityLiveRegion="polite" className="mt-2 px-2 font-orvel-medium text-base">
          {date === "" ? "还没选日期" : dayName(date)}
        </AppText>
        <View className="mt-2 min-h-11 flex-row items-center justify-between gap-3 px-2">
          <AppText className="min-w-0 flex-1 text-base">{REMINDER}</AppText>
          <ThemedSwitch accessibilityLabel={REMINDER} value={reminds} onValueChange={setReminds} />
        </View>
        <View className="mt-3 flex-row flex-wrap justify-end gap-2">
          <Button look="quiet" label="取消" onPress={onCancel} />
          <Button
            label="加入日程"
            disabled={date === ""}
            onPress={() => onConfirm({ date, reminderOffsets: reminds ? CALENDAR_REMINDER_OFFSETS : [] })}
          />
        </View>
      </ScrollView>
    </DialogWindow>
  )
}
