import { useState } from "react"
import type { CalendarDate } from "../../theme/time/calendarDate"
import { ChoiceChips } from "../../theme/pickers/ChoiceChips"
import { MonthCalendar } from "../../theme/pickers/MonthCalendar"
import { AppTextInput } from "../../theme/text/AppTextInput"
import { useToday } from "../../theme/time/useNow"
import { Button } from "../../theme/views/Button"
import { Card } from "../../theme/views/Card"
import { Screen } from "../../theme/views/Screen"
import { CaptureCaseSheet } from "../cases/CaptureCaseSheet"
import { formatDay, type TodoDue, todoDueOn } from "../captureTimes"
import { CaseRow, SheetError, SheetLabel } from "./SheetParts"
import { TODO_TITLE_MAX, trimmedTitle } from "./trimmedTitle"
import { useCaptureSubmit } from "./useCaptureSubmit"
import { type ChosenCase, useInitialCase } from "./useInitialCase"

/** Adds something to do to a case. */
export default function CaptureTodoRouteScreen() {
  const { environmentId, initialCase } = useInitialCase("CaptureTodo")
  const [picked, setPicked] = useState<ChosenCase | null>(null)
  const [isPicking, setIsPicking] = useState(false)
  const [text, setText] = useState("")
  const [due, setDue] = useState<TodoDue>("none")
  const [date, setDate] = useState<CalendarDate | null>(null)
  const { error, isSending, submit } = useCaptureSubmit("workbench.createTask")

  const today = useToday()
  const chosen = picked ?? initialCase
  const title = trimmedTitle(text, TODO_TITLE_MAX)
  const chooseDue = (next: TodoDue) => {
    setDue(next)
    if (next === "pick") setDate((before) => before ?? today)
  }
  const add = () => {
    if (chosen === null || title === null) return
    const dueOn = todoDueOn(due, today, date)
    submit(chosen.environmentId, { projectId: chosen.projectId, title, dueOn })
  }
  return (
    <Screen title="加待办">
      <Card>
        <CaseRow isFirst label="存到" none="选一个案子" chosen={chosen} onPress={() => setIsPicking(true)} />
      </Card>
      <AppTextInput
        accessibilityLabel="要做什么"
        placeholder="要做什么，例如：下周三前交答辩状"
        maxLength={TODO_TITLE_MAX}
        returnKeyType="done"
        value={text}
        onChangeText={setText}
      />
      <SheetLabel>到期日</SheetLabel>
      <ChoiceChips
        name="到期日"
        chosen={due}
        onChoose={chooseDue}
        choices={[
          { value: "today", label: "今天" },
          { value: "tomorrow", label: "明天" },
          { value: "pick", label: due === "pick" && date !== null ? formatDay(date, today) : "选日期" },
          { value: "none", label: "未定期" }
        ]}
      />
      {due === "pick" && (
        <Card className="px-3 pb-3">
          <MonthCalendar chosen={date ?? today} onChoose={setDate} />
        </Card>
      )}
      <SheetError message={error} />
      <Button
        label={isSending ? "正在加…" : "加待办"}
        disabled={isSending || chosen === null || title === null}
        onPress={add}
      />
      {isPicking && (
        <CaptureCaseSheet
          environmentId={environmentId}
          chosen={chosen}
          onPick={(choice) => {
            setPicked(choice)
            setIsPicking(false)
          }}
          onClose={() => setIsPicking(false)}
        />
      )}
    </Screen>
  )
}
