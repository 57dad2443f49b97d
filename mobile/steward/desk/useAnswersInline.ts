import { useAtomValue } from "@effect/atom-react/Hooks"
import { useEffect } from "react"
import { keyboard } from "../../platform/screen/keyboard"
import { stewardSnapshotAtom } from "../data/stewardCells"
import { changeDesk, type StewardDesk, useDesk } from "./stewardDesk"

/** Whether an answer is being written in the conversation itself, to a question that still waits. */
export const useAnswersInline = (desk: StewardDesk): boolean => {
  const isChat = useDesk(desk, "tab") === "chat"
  const focusedCardId = useDesk(desk, "focusedCardId")
  const isKeyboardPutAway = useDesk(desk, "isKeyboardPutAway")
  const stillWaits = useAtomValue(
    stewardSnapshotAtom(desk.environmentId),
    (snapshot) => snapshot?.waiting.some(({ id }) => id === focusedCardId) ?? false
  )
  return isChat && !isKeyboardPutAway && stillWaits
}

export const useWatchedKeyboard = (desk: StewardDesk): void =>
  useEffect(() => {
    let wasOpen = keyboard.height() > 0
    return keyboard.subscribe(() => {
      const isOpen = keyboard.height() > 0
      if (isOpen !== wasOpen) changeDesk(desk, { isKeyboardPutAway: wasOpen })
      wasOpen = isOpen
    })
  }, [desk])
