import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { useNavigation } from "@react-navigation/native"
import * as Predicate from "effect/Predicate"
import { useState } from "react"
import { whenBack } from "../../connection/away"
import { onceAtATime, useIsUnderWay } from "../../connection/underWay"
import { showCaptureNotice } from "../../frame/capture/captureState"
import { captureTargetsAtom } from "../../frame/capture/captureTargetsAtom"
import { beginAttempt, endAttempt, isAttempted } from "../../kept/attempts"
import { keptValues } from "../../kept/keptValues"
import type { OperationInput } from "../../mailbox/commands/callComputer"
import { decide } from "../../mailbox/decisions"
import { uuidv4 } from "../../persistence/identifiers"
import { useGoBack } from "../../theme/navigation/useGoBack"

type Operation = "workbench.createEvent" | "workbench.createTask"

const NAMES: Readonly<Record<Operation, string>> = {
  "workbench.createEvent": "日程",
  "workbench.createTask": "待办"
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

  const send = async (wanted: string, content: Omit<OperationInput<Op>, "commandId">) => {
    setError(null)
    const textFor = (computer: string) => JSON.stringify([computer, content])
    // An event without a case can go to any computer. One that was sent this event and has not answered may have it already,
    // and another computer would make it a second time.
    const unsure =
      content.projectId === null
        ? appAtomRegistry
            .get(captureTargetsAtom)
            .find(({ environmentId }) => isAttempted(name, textFor(environmentId)))
        : undefined
    const environmentId = unsure?.environmentId ?? wanted
    const isFirstTry = !isAttempted(name, textFor(environmentId))
    const formNow = () => keptValues.get(name, Predicate.isObjectKeyword)
    const sent = formNow()
    const id = await beginAttempt(name, textFor(environmentId), { makeId: uuidv4 })
    const payload = { ...content, commandId: id } as unknown as OperationInput<Op>
    const decided = await decide({ environmentId, op, id, payload, isKept: true })
    // If the user has left the sheet meanwhile, a notice tells on the present screen.
    const isOpen = navigation.isFocused()
    if (!decided.ok) {
      // Refused at the first try, it was not made. The next try may go to any computer.
      if (isFirstTry && decided.isUnconfirmed === false) endAttempt(name)
      if (isOpen) setError(decided.message)
      else showCaptureNotice(decided.message, "error")
      return
    }
    // If the lawyer has left the sheet, she may have begun the next entry, which must stay.
    if (isOpen || formNow() === sent) keptValues.forget(name)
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
