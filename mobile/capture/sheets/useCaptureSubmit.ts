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
import { offlineCommandOutbox } from "../../mailbox/commands/offlineCommands"
import type { OperationInput } from "../../mailbox/commands/operation"
import { decide } from "../../mailbox/decide"
import { uuidv4 } from "../../persistence/identifiers"
import { useGoBack } from "../../theme/navigation/useGoBack"

type Operation = "workbench.createEvent" | "workbench.createTask"

const NAMES: Readonly<Record<Operation, string>> = {
  "workbench.createEvent": "日程",
  "workbench.createTask": "待办"
}

/**
 * Sends the content of a form to a computer, now or once it is connected again, and closes the sheet. Then deletes the draft that
 * is stored under `name`.
 */
export const useCaptureSubmit = <Op extends Operation>(op: Op, name: string) => {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const sending = `capture:submit:${name}`
  const [error, setError] = useState<string | null>(null)
  const [hasSent, setHasSent] = useState(false)
  const isSending = useIsUnderWay(sending)

  const send = async (wanted: string, content: Omit<OperationInput<Op>, "commandId">) => {
    setError(null)
    setHasSent(true)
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
    // If the lawyer has left the sheet, she may have begun the next entry, which must stay.
    const isNextBegun = !isOpen && formNow() !== sent
    // "加好了" alone could mean the entry that stands in the form now.
    const entry = isNextBegun ? `上一条${NAMES[op]}` : NAMES[op]
    const sayItWaits = () => showCaptureNotice(`${entry}已保存，${whenBack()}自动同步`)
    if (!decided.ok) {
      const { isUnconfirmed, message } = decided
      // A refusal at the first attempt means that nothing was created, so the next attempt may go to any computer.
      if (isFirstTry && isUnconfirmed === false) endAttempt(name)
      const say = () => showCaptureNotice(message, "error")
      if (isOpen) return setError(message)
      if (!isNextBegun) return say()
      // The next entry stands in place of this one. So the queue keeps it until the computer has it, or the lawyer has read all of it.
      const command = { environmentId, op, id, payload }
      const keeping = isUnconfirmed
        ? offlineCommandOutbox.enqueue(command).then(sayItWaits)
        : offlineCommandOutbox.giveUp(command, { reason: message }, !isFirstTry)
      return keeping.catch(say)
    }
    if (!isNextBegun) keptValues.forget(name)
    if (isOpen) goBack()
    if (decided.reply === null) sayItWaits()
    else showCaptureNotice(`${entry}加好了`)
  }

  return {
    error,
    isSending,
    /** Only the sheet that was sent is locked. In one that is opened meanwhile, the lawyer can begin the next entry. */
    isLocked: isSending && hasSent,
    submit: (environmentId: string, content: Omit<OperationInput<Op>, "commandId">) =>
      void onceAtATime(sending, () => send(environmentId, content))
  }
}
