import { useAtomValue } from "@effect/atom-react/Hooks"
import { useEffect, useState } from "react"
import { captureTargetsAtom } from "../../capture/targets/captureTargetsAtom"
import { showAlert } from "../../platform/screen/alerts"
import { useBackInstead } from "../../theme/navigation/useBackInstead"
import { createDictation, type DictationPhase, type DictationPlace } from "./dictation"

export type Dictation = ReturnType<typeof useDictation>

export const useDictation = (place: DictationPlace) => {
  const [phase, setPhase] = useState<DictationPhase>({ kind: "idle" })
  const [dictation] = useState(() => createDictation(setPhase))
  const isOffered = useAtomValue(captureTargetsAtom, (targets) =>
    targets.some(({ connected, environmentId, voice }) =>
      environmentId === place.environmentId ? connected && voice : false
    )
  )
  useEffect(() => dictation.watch(), [dictation])
  // Minutes of speech must not go with the screen.
  useBackInstead(phase.kind === "recording", dictation.finish)
  return {
    phase,
    cancel: dictation.cancel,
    toggle: () => {
      if (phase.kind !== "idle" || isOffered) return dictation.toggle(place)
      showAlert("语音转写暂不可用", "请先连接支持语音转写的电脑端梧岚。", [{ text: "好" }])
    }
  }
}
