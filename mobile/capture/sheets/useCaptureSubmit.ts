import { useNavigation } from "@react-navigation/native"
import * as Predicate from "effect/Predicate"
import * as Schema from "effect/Schema"
import { useState } from "react"
import { whenBack } from "../../connection/away"
import { onceAtATime, useIsUnderWay } from "../../connection/underWay"
import { keptName } from "../../kept/keptStore"
import { keptValues } from "../../kept/keptValues"
import type { OperationInput } from "../../mailbox/commands/callComputer"
import { decide } from "../../mailbox/decisions"
import { uuidv4 } from "../../persistence/identifiers"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { requestWorkbenchRefresh } from "../../workbench/data/workbenchAtom"
import { showCaptureNotice } from "../captureState"

type Operation = "workbench.createEvent" | "workbench.createTask"

const NAMES: Readonly<Record<Operation, string>> = {
  "workbench.createEvent": "日程",
  "workbench.createTask": "待办"
}

const isAttempt = Schema.is(Schema.Struct({ text: Schema.String, id: Schema.String }))

/**
 * The same content keeps its id, so that it is created once however often it is sent. Changed content gets a new one: a
 * computer that has created the first, though its answer was lost, would otherwise ignore the second.
 */
const idOf = async (name: string, text: string): Promise<string> => {
  const attempt = keptName(name, "attempt")
  const last = keptValues.get(attempt, isAttempt)
  if (last?.text === text) return last.id
  const id = uuidv4()
  keptValues.keep(attempt, { text, id })
  // The app may end before the answer is there. The form is then as it was, and can be sent again.
  await keptValues.flush().catch(() => undefined)
  return id
}

/**
 * Has a computer create what a sheet holds, now or once it is connected again, and closes the sheet. What was kept under
 * the name is forgotten then.
 */
export const useCaptureSubmit = <Op extends Operation>(op: Op, name: string) => {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const sending = `capture:submit:${name}`
  const [error, setError] = useState<string | null>(null)

  const send = async (environmentId: string, content: Omit<OperationInput<Op>, "commandId">) => {
    setError(null)
    const formNow = () => keptValues.get(name, Predicate.isObjectKeyword)
    const sent = formNow()
    const id = await idOf(name, JSON.stringify([environmentId, content]))
    const payload = { ...content, commandId: id } as unknown as OperationInput<Op>
    const decided = await decide({ environmentId, op, id, payload })
    // If the user has left the sheet meanwhile, a notice tells on the present screen.
    const isOpen = navigation.isFocused()
    if (!decided.ok) {
      if (isOpen) setError(decided.message)
      else showCaptureNotice(decided.message, "error")
      return
    }
    // Whoever has left may have begun the next one by now.
    if (isOpen || formNow() === sent) keptValues.forget(name)
    if (decided.reply !== null) requestWorkbenchRefresh()
    if (isOpen) goBack()
    showCaptureNotice(
      decided.reply === null ? `${NAMES[op]}已保存，${whenBack()}自动同步` : `${NAMES[op]}加好了`
    )
  }

  return {
    error,
    isSending: useIsUnderWay(sending),
    submit: (environmentId: string, content: Omit<OperationInput<Op>, "commandId">) =>
      void onceAtATime(sending, () => send(environmentId, content))
  }
}
