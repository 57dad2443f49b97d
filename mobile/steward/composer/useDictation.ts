import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { useEffect, useState } from "react"
import { captureTargetsAtom } from "../../frame/capture/captureTargetsAtom"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
import { showAlert } from "../../platform/screen/alerts"
import { useBackInstead } from "../../theme/navigation/useBackInstead"
import { useWhenLeft } from "../../theme/navigation/useWhenLeft"
import { showSpoken } from "../desk/deskPresses"
import { type StewardDesk, viewOfDesk } from "../desk/stewardDesk"
import { createDictation, type StewardVoicePhase, type DictationPlace } from "./dictation"
import { addSpokenText } from "./useStewardInput"

/** What is spoken belongs to the case that the conversation is about when the recording begins. */
const placeOf = (desk: StewardDesk, isSeen: () => boolean): DictationPlace => {
  const { environmentId } = desk
  const { project } = viewOfDesk(desk)
  const projectId = project?.id ?? null
  return {
    environmentId,
    projectId,
    onText: (text) => {
      addSpokenText(environmentId, projectId, text)
      showSpoken(desk, project, isSeen())
      return composerDrafts.flush()
    }
  }
}

export type Dictation = ReturnType<typeof useDictation>

export const useDictation = (desk: StewardDesk) => {
  const { environmentId } = desk
  const [phase, setPhase] = useState<StewardVoicePhase>({ kind: "idle" })
  const [dictation] = useState(() => createDictation(setPhase))
  const isOffered = useAtomValue(captureTargetsAtom, (targets) =>
    targets.some(({ connected, environmentId: targetId, voice }) =>
      targetId === environmentId ? connected && voice : false
    )
  )
  const { isFocused } = useNavigation()
  useEffect(() => dictation.watch(), [dictation])
  useWhenLeft(dictation.leave)
  // Going back only ends the recording, so that minutes of speech are not lost with the screen.
  useBackInstead(phase.kind === "recording", dictation.finish)
  return {
    phase,
    cancel: dictation.cancel,
    toggle: () => {
      if (phase.kind !== "idle" || isOffered) return dictation.toggle(placeOf(desk, isFocused))
      showAlert("语音转写暂不可用", "请先连接支持语音转写的电脑端梧岚。", [{ text: "好" }])
    }
  }
}
