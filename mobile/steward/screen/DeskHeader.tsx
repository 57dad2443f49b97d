import { useAtomValue } from "@effect/atom-react/Hooks"
import { ownTitle, withPlace } from "../../connection/caseNames"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { stewardSnapshotAtom, useSaid } from "../data/stewardCells"
import { selectTab } from "../desk/deskPresses"
import { changeDesk, type StewardDesk, useDesk } from "../desk/stewardDesk"
import { useDeskCase } from "../desk/useDeskCase"
import { useIsOneOfSeveral } from "../desk/useStewardRoom"
import { scopeAssistantSnapshot } from "../rules/assistantSummary"
import { StewardChoice } from "./StewardChoice"
import { StewardHeader } from "./StewardHeader"

interface DeskHeaderProps {
  readonly desk: StewardDesk
  readonly isSeen: boolean
}

/** The header above an open steward. A conversation about one case has the case's name in it. */
export function DeskHeader({ desk, isSeen }: DeskHeaderProps) {
  const { environmentId } = desk
  const tab = useDesk(desk, "tab")
  const project = useDeskCase(desk)
  const snapshotAtom = stewardSnapshotAtom(environmentId)
  const waitingInCase = useAtomValue(snapshotAtom, (snapshot) =>
    snapshot === null || project === null ? 0 : scopeAssistantSnapshot(snapshot, project.id).waiting.length
  )
  const isAwaited = useAtomValue(snapshotAtom, (snapshot) => snapshot !== null && snapshot.waitingCount > 0)
  const isAtWork = useAtomValue(
    snapshotAtom,
    (snapshot) =>
      snapshot !== null &&
      (snapshot.conversationStatus === "running" ||
        scopeAssistantSnapshot(snapshot, project?.id ?? null).doing.length > 0)
  )
  const avatarUrl = useSaid(environmentId, "avatarDataUrl") ?? null
  const goBack = useGoBack()
  const isOneOfSeveral = useIsOneOfSeveral(desk)
  // The place of the case goes into the subtitle, because the title has only one line.
  const own = withPlace(project?.parts?.place, "本案助理")
  return (
    <StewardHeader
      activeTab={tab}
      caseTitle={tab === "chat" && project ? ownTitle(project) : null}
      caseSubtitle={waitingInCase > 0 ? `${own} · ${waitingInCase} 项待确认` : own}
      isAwaited={isAwaited}
      liveActive={isAtWork}
      avatarUrl={avatarUrl}
      onLeftPress={goBack}
      onOpenCenter={() => changeDesk(desk, { sheet: "center" })}
      onSelectTab={(next) => selectTab(desk, next)}
      rowBelow={isOneOfSeveral ? <StewardChoice shown={environmentId} isSeen={isSeen} /> : null}
    />
  )
}
