import { useIsFocused } from "@react-navigation/native"
import { useState } from "react"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { ASSISTANT_SHEET_REFRESH_MS, useAssistant } from "../data/useAssistant"
import type { StewardTab } from "../desk/stewardDesk"
import { NothingKnown } from "./NothingKnown"
import { OpenSteward } from "./OpenSteward"
import { StewardHeader } from "./StewardHeader"

interface StewardScreenProps {
  /** The computer whose steward is shown. Null: the app chooses one. */
  readonly environmentId: string | null
  readonly projectId: string | null
  readonly projectTitle: string | null
  readonly onOpenShowcase: () => void
}

/** The steward of one computer. It stays on the screen, also when its connection breaks. */
export function StewardScreen({
  environmentId,
  onOpenShowcase,
  projectId,
  projectTitle
}: StewardScreenProps) {
  const goBack = useGoBack()
  /** A page may be chosen before the steward has been heard of. */
  const [firstTab, setFirstTab] = useState<StewardTab>("chat")
  const isSeen = useIsFocused()
  const assistant = useAssistant({
    active: isSeen,
    intervalMs: ASSISTANT_SHEET_REFRESH_MS,
    environmentId: environmentId ?? undefined,
    stays: true
  })
  if (assistant.environmentId !== null) {
    return (
      <OpenSteward
        key={assistant.environmentId}
        environmentId={assistant.environmentId}
        givenProject={projectId === null ? null : { id: projectId, title: projectTitle ?? "本案" }}
        firstTab={firstTab}
        isSeen={isSeen}
        onOpenShowcase={onOpenShowcase}
      />
    )
  }
  return (
    <>
      <StewardHeader activeTab={firstTab} onLeftPress={goBack} onSelectTab={setFirstTab} />
      <NothingKnown isExpected={assistant.isBeingChosen} />
    </>
  )
}
