import { useState } from "react"
import { useKeptState } from "../../kept/useKeptState"
import { ChoiceChips } from "../../theme/pickers/ChoiceChips"
import { MonthCalendar } from "../../theme/pickers/MonthCalendar"
import { AppTextInput } from "../../theme/text/AppTextInput"
import { useNow, useToday } from "../../theme/time/useNow"
import { Button } from "../../theme/views/Button"
import { Card } from "../../theme/views/Card"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { Screen } from "../../theme/views/Screen"
import { SectionLabel } from "../../theme/views/SectionLabel"
import { StartOver } from "../../theme/views/StartOver"
import { formatMonthDayWeek } from "../captureTimes"
import { CaptureCaseSheet } from "../cases/CaptureCaseSheet"
import { isTodoForm, NEW_TODO, todoDue, todoFormAt, withTodoDue } from "./captureForms"
import { CaseRow, FullNote, SheetError } from "./SheetParts"
import { TODO_TITLE_MAX, trimmedTitle } from "./trimmedTitle"
import { useCaptureSubmit } from "./useCaptureSubmit"
import { useInitialCase } from "./useInitialCase"

/** Adds something to do to a case. */
export default function CaptureTodoRouteScreen() {
  const { initialCase, name, onlyCasesOf } = useInitialCase("CaptureTodo")
  const [kept, setForm, startOver] = useKeptState(name, isTodoForm, NEW_TODO)
  const [isPicking, setIsPicking] = useState(false)
  const { error, isLocked, isSending, submit } = useCaptureSubmit("workbench.createTask", name)

  const today = useToday()
  const now = useNow()
  const form = todoFormAt(now, kept)
  const change = (next: Partial<typeof form>) =>
    setForm((last) => ({ ...todoFormAt(now, last), ...next, touchedOn: today }))
  const { dueOn, text } = form
  const due = todoDue(form, today)
  const chosen = form.picked ?? initialCase
  const title = trimmedTitle(text, TODO_TITLE_MAX)
  const add = () => {
    if (chosen === null || title === null) return
    submit(chosen.environmentId, { projectId: chosen.projectId, title, dueOn })
  }
  return (
    <Screen title="加待办" isLocked={isLocked}>
      <RowGroup>
        <CaseRow label="存到" none="选一个案子" chosen={chosen} onPress={() => setIsPicking(true)} />
      </RowGroup>
      <AppTextInput
        accessibilityLabel="要做什么"
        placeholder="要做什么，例如：下周三前交答辩状"
        maxLength={TODO_TITLE_MAX}
        returnKeyType="done"
        value={text}
        onChangeText={(typed) => change({ text: typed })}
      />
      <FullNote text={text} most={TODO_TITLE_MAX} />
      <SectionLabel className="mt-2" title="到期日" />
      <ChoiceChips
        name="到期日"
        chosen={due}
        onChoose={(next) => setForm((last) => withTodoDue(todoFormAt(now, last), next, today))}
        choices={[
          { value: "today", label: "今天" },
          { value: "tomorrow", label: "明天" },
          {
            value: "pick",
            label: due === "pick" && dueOn !== null ? formatMonthDayWeek(dueOn, today) : "选日期"
          },
          { value: "none", label: "未定期" }
        ]}
      />
      {due === "pick" && (
        <Card className="px-3 pb-3">
          <MonthCalendar
            chosen={dueOn ?? today}
            onChoose={(date) => change({ dueOn: date, isFromCalendar: true })}
          />
        </Card>
      )}
      <SheetError message={error} />
      <Button
        label={isSending ? "正在加…" : "加待办"}
        disabled={isSending || chosen === null || title === null}
        onPress={add}
      />
      {form !== NEW_TODO && <StartOver onPress={startOver} />}
      {isPicking && (
        <CaptureCaseSheet
          environmentId={onlyCasesOf}
          chosen={chosen}
          onPick={(picked) => {
            change({ picked })
            setIsPicking(false)
          }}
          onClose={() => setIsPicking(false)}
        />
      )}
    </Screen>
  )
}
