import { useState } from "react"
import { ScrollView, View } from "react-native"
import { formatDateDisplay, weekday } from "../../../theme/time/calendarDate"
import { MonthCalendar } from "../../../theme/pickers/MonthCalendar"
import { DialogWindow } from "../../../theme/overlays/DialogWindow"
import { AppText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"
import { ThemedSwitch } from "../../../theme/views/ThemedSwitch"
import { CALENDAR_REMINDER_OFFSETS } from "../../blocks/blockActions"
import { defaultCalendarDate } from "../../blocks/deadlineDate"

interface CalendarPickerResult {
  readonly date: string
  /** Minutes before the day. */
  readonly reminderOffsets: ReadonlyArray<number>
}

export interface CalendarPickerModalProps {
  readonly stepTitle: string
  /** In the agent's words. The day they mean is chosen at first. */
  readonly deadline: string | null
  readonly onCancel: () => void
  readonly onConfirm: (result: CalendarPickerResult) => void
}

const REMINDER = "提前 1 天提醒"

/** Asks on which day a step goes into the calendar, for as long as it is mounted. */
export function CalendarPickerModal({ deadline, onCancel, onConfirm, stepTitle }: CalendarPickerModalProps) {
  const [date, setDate] = useState(() => defaultCalendarDate(deadline, new Date()))
  const [reminds, setReminds] = useState(true)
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
        <MonthCalendar chosen={date} onChoose={setDate} />
        <AppText accessibilityLiveRegion="polite" className="mt-2 px-2 font-orvel-medium text-base">
          {`${formatDateDisplay(date)} 周${"日一二三四五六"[weekday(date)]}`}
        </AppText>
        <View className="mt-2 min-h-11 flex-row items-center justify-between gap-3 px-2">
          <AppText className="min-w-0 flex-1 text-base">{REMINDER}</AppText>
          <ThemedSwitch accessibilityLabel={REMINDER} value={reminds} onValueChange={setReminds} />
        </View>
        <View className="mt-3 flex-row flex-wrap justify-end gap-2">
          <Button look="quiet" label="取消" onPress={onCancel} />
          <Button
            label="加入日程"
            onPress={() => onConfirm({ date, reminderOffsets: reminds ? CALENDAR_REMINDER_OFFSETS : [] })}
          />
        </View>
      </ScrollView>
    </DialogWindow>
  )
}
