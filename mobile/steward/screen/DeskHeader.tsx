import { useAtomValue } from "@effect/atom-react/Hooks"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { stewardSnapshotAtom } from "../data/stewardCells"
import { selectTab } from "../desk/deskPresses"
import { changeDesk, type StewardDesk, useDesk } from "../desk/stewardDesk"
import { useIsOneOfSeveral } from "../desk/useStewardRoom"
import { scopeAssistantSnapshot } from "../rules/assistantSummary"
import { StewardChoice } from "./StewardChoice"
import { StewardHeader } from "./StewardHeader"

interface DeskHeaderProps {
  readonly desk: StewardDesk
  readonly isSeen: boolean
}

/** The header of a steward that is known: over its conversation about a case, with that case's name. */
export function DeskHeader({ desk, isSeen }: DeskHeaderProps) {
  const tab = useDesk(desk, "tab")
  const project = useDesk(desk, "project")
  const snapshot = useAtomValue(stewardSnapshotAtom(desk.environmentId))
  const { doing, waiting } = (snapshot && scopeAssistantSnapshot(snapshot, project?.id ?? null)) ?? {
    doing: [],
    waiting: []
  }
  return (
    <StewardHeader
      activeTab={tab}
      caseTitle={tab === "chat" ? (project?.title ?? null) : null}
      caseSubtitle={waiting.length > 0 ? `本案助理 · ${waiting.length} 项待确认` : "本案助理"}
      waitingCount={snapshot?.waitingCount ?? 0}
      liveActive={doing.length > 0 || snapshot?.conversationStatus === "running"}
      avatarUrl={snapshot?.avatarDataUrl ?? null}
      onLeftPress={useGoBack()}
      onOpenCenter={() => changeDesk(desk, { sheet: "center" })}
      onSelectTab={(next) => selectTab(desk, next)}
      rowBelow={useIsOneOfSeveral(desk) ? <StewardChoice shown={desk.environmentId} isSeen={isSeen} /> : null}
    />
  )
}
