import { useState } from "react"
import { Pressable, ScrollView, View } from "react-native"
import { joinClasses } from "../joinClasses"
import { DialogWindow } from "../overlays/DialogWindow"
import { AppText } from "../text/AppText"
import { type CalendarDate, formatDateDisplay, isCalendarDate } from "../time/calendarDate"
import { MonthCalendar } from "./MonthCalendar"

export interface DatePickRequest {
  readonly title: string
  /** The date chosen so far. Any text that is no date counts as none. */
  readonly value: string
  /** Called with a date, or with "" when the user clears the field. */
  readonly onSelect: (date: CalendarDate | "") => void
}

function TextButton({
  label,
  onPress,
  className
}: {
  readonly label: string
  readonly onPress: () => void
  readonly className?: string
}) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className={joinClasses(
        "min-h-11 items-center justify-center rounded-full px-4 active:bg-subtle",
        className
      )}
    >
      <AppText className="text-base">{label}</AppText>
    </Pressable>
  )
}

interface PickerProps<Request> {
  readonly request: Request
  readonly onClose: () => void
}

function DatePicker({ request, onClose }: PickerProps<DatePickRequest>) {
  const [chosen, setChosen] = useState(isCalendarDate(request.value) ? request.value : "")

  const answer = (date: CalendarDate | "") => {
    request.onSelect(date)
    onClose()
  }
  return (
    <DialogWindow
      backdropLabel="关闭日期选择"
      onBack={onClose}
      className="max-h-[94%] max-w-[380px] px-3 pt-4 pb-3"
    >
      {/* On a small phone, the circle of the chosen day is wider than its column. */}
      <ScrollView className="-mx-1" contentContainerClassName="px-1">
        <AppText accessibilityRole="header" className="px-2 font-orvel-bold text-lg">
          {request.title}
        </AppText>
        <MonthCalendar chosen={chosen} onChoose={setChosen} />
      </ScrollView>
      {/* This part does not scroll, so that a phone held sideways shows how to go on. */}
      <AppText className="mt-2 px-2 text-sm text-foreground-muted">
        {formatDateDisplay(chosen) || "还没选日期"}
      </AppText>
      <View className="mt-2 flex-row flex-wrap items-center justify-end gap-1">
        <TextButton label="清除" onPress={() => answer("")} className="mr-auto" />
        <TextButton label="取消" onPress={onClose} />
        <Pressable
          accessibilityRole="button"
          disabled={chosen === ""}
          onPress={() => answer(chosen)}
          className={joinClasses(
            "min-h-11 min-w-[84px] items-center justify-center rounded-full bg-primary px-4 active:opacity-70",
            chosen === "" && "opacity-40"
          )}
        >
          <AppText className="font-orvel-medium text-base text-primary-foreground">确定</AppText>
        </Pressable>
      </View>
    </DialogWindow>
  )
}

/** Shows a month to choose a day from, as long as there is a request. */
export function DatePickerModal({ request, onClose }: PickerProps<DatePickRequest | null>) {
  return request && <DatePicker request={request} onClose={onClose} />
}
