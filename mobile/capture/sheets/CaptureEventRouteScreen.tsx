import { useAtomValue } from "@effect/atom-react/Hooks"
import { useState } from "react"
import { View } from "react-native"
import { pickCaptureTarget, whyNoTarget } from "../../frame/capture/captureTargets"
import { captureTargetsAtom } from "../../frame/capture/captureTargetsAtom"
import { useKeptState } from "../../kept/useKeptState"
import { useBackInstead } from "../../theme/navigation/useBackInstead"
import { ChoiceChips } from "../../theme/pickers/ChoiceChips"
import { ClockPicker } from "../../theme/pickers/ClockPicker"
import { MonthCalendar } from "../../theme/pickers/MonthCalendar"
import { AppTextInput } from "../../theme/text/AppTextInput"
import { clockLabel } from "../../theme/time/clockLabel"
import { useNow, useToday } from "../../theme/time/useNow"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { Button } from "../../theme/views/Button"
import { LinkRow } from "../../theme/views/rows/LinkRow"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { SwitchRow } from "../../theme/views/rows/SwitchRow"
import { ROW_FIELD, ValueRow } from "../../theme/views/rows/ValueRow"
import { Screen } from "../../theme/views/Screen"
import { SectionLabel } from "../../theme/views/SectionLabel"
import { StartOver } from "../../theme/views/StartOver"
import { formatMonthDayWeek, nextWholeHour } from "../captureTimes"
import { CaptureCaseSheet } from "../cases/CaptureCaseSheet"
import { type ChosenCase, EVENT_KINDS, eventFormAt, isEventForm, NEW_EVENT } from "./captureForms"
import { CaseRow, FullNote, SheetError } from "./SheetParts"
import { EVENT_TITLE_MAX, trimmedTitle } from "./trimmedTitle"
import { useCaptureSubmit } from "./useCaptureSubmit"
import { useInitialCase } from "./useInitialCase"

const HOUR_MS = 3_600_000

/** The start that the form proposes: the next whole hour. It stays for an hour, so that it does not change under the finger. */
const useNextHour = () => {
  const now = useNow()
  const [proposedAt, setProposedAt] = useState(now)
  const isRecent = now - proposedAt < HOUR_MS
  if (!isRecent) setProposedAt(now)
  return nextWholeHour(new Date(isRecent ? proposedAt : now))
}

/** Adds a hearing, a deadline or another date, in a case or in none. */
export default function CaptureEventRouteScreen() {
  const { environmentId, initialCase, name, onlyCasesOf } = useInitialCase("CaptureEvent")
  const [kept, setForm, startOver] = useKeptState(name, isEventForm, NEW_EVENT)
  const [open, setOpen] = useState<"date" | "time" | "case" | null>(null)
  useBackInstead(open === "date" || open === "time", () => setOpen(null))
  const { error, isLocked, isSending, submit } = useCaptureSubmit("workbench.createEvent", name)

  const today = useToday()
  const now = useNow()
  const nextHour = useNextHour()
  const form = eventFormAt(now, kept)
  const { allDay, kind, picked, place, text } = form
  const { date, time } = form.when ?? nextHour
  const change = (next: Partial<typeof form>) =>
    setForm((last) => ({ ...eventFormAt(now, last), ...next, touchedOn: today }))
  const chosen = picked === undefined ? initialCase : picked
  const title = trimmedTitle(text, EVENT_TITLE_MAX)
  const targets = useAtomValue(captureTargetsAtom)
  const targetId = chosen?.environmentId ?? environmentId
  const target = pickCaptureTarget(targets, targetId, { connected: true, allowOfflineSync: true })
  const toggle = (picker: "date" | "time") => setOpen(open === picker ? null : picker)
  const pick = (choice: ChosenCase | null) => {
    change({ picked: choice })
    setOpen(null)
  }
  const add = () => {
    if (target === null || title === null) return
    // Sent again after an hour, it is still the same event.
    change({ when: { date, time } })
    submit(target.environmentId, {
      title,
      kind,
      projectId: chosen?.projectId ?? null,
      date,
      time: allDay ? null : time,
      allDay,
      location: place.trim()
    })
  }
  return (
    <Screen title="加日程" isLocked={isLocked}>
      <AppTextInput
        accessibilityLabel="日程标题"
        placeholder="例如：一审开庭审理"
        maxLength={EVENT_TITLE_MAX}
        returnKeyType="done"
        value={text}
        onChangeText={(typed) => change({ text: typed })}
      />
      <FullNote text={text} most={EVENT_TITLE_MAX} />
      <SectionLabel className="mt-2" title="类型" />
      <ChoiceChips
        name="类型"
        choices={EVENT_KINDS}
        chosen={kind}
        onChoose={(next) => change({ kind: next })}
      />
      <RowGroup className="mt-2">
        <LinkRow
          label="日期"
          value={formatMonthDayWeek(date, today)}
          isOpen={open === "date"}
          onPress={() => toggle("date")}
        />
        {open === "date" && (
          <View className="px-3 pb-3">
            <MonthCalendar chosen={date} onChoose={(next) => change({ when: { date: next, time } })} />
          </View>
        )}
        <SwitchRow
          label="全天"
          value={allDay}
          onValueChange={(next) => {
            change({ allDay: next })
            if (open === "time") setOpen(null)
          }}
        />
        {!allDay && (
          <LinkRow
            label="时间"
            value={clockLabel(time, "form")}
            isOpen={open === "time"}
            onPress={() => toggle("time")}
          />
        )}
        {open === "time" && (
          <View className="px-3 pb-3">
            <ClockPicker chosen={time} onChoose={(next) => change({ when: { date, time: next } })} />
          </View>
        )}
        <CaseRow label="案子" none="不挂案子" chosen={chosen} onPress={() => setOpen("case")} />
        <ValueRow label="地点">
          <AppTextInput
            accessibilityLabel="地点"
            placeholder="例如：第三审判庭、律所会议室"
            maxLength={200}
            returnKeyType="done"
            value={place}
            onChangeText={(typed) => change({ place: typed })}
            className={ROW_FIELD}
          />
        </ValueRow>
      </RowGroup>
      {target === null ? (
        <AfterAMoment>
          <SheetError message={whyNoTarget(targets, targetId)} />
        </AfterAMoment>
      ) : (
        <SheetError message={error} />
      )}
      <Button
        label={isSending ? "正在加…" : "加日程"}
        disabled={isSending || target === null || title === null}
        onPress={add}
      />
      {form !== NEW_EVENT && <StartOver onPress={startOver} />}
      {open === "case" && (
        <CaptureCaseSheet
          environmentId={onlyCasesOf}
          chosen={chosen}
          noCase={{ title: "不挂案子", onPick: () => pick(null) }}
          onPick={pick}
          onClose={() => setOpen(null)}
        />
      )}
    </Screen>
  )
}
