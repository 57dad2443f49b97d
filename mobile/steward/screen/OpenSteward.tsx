import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { useKnown } from "../../connection/cachedQuery"
import { caseListAtom } from "../../docket/caseListAtom"
import { StewardCenterModal } from "../center/StewardCenterModal"
import { StewardChatTab } from "../chat/StewardChatTab"
import { StewardComposer } from "../composer/StewardComposer"
import { useDictation } from "../composer/useDictation"
import { isStewardStaleAtom, stewardSilenceAtom, stewardSnapshotAtom } from "../data/stewardCells"
import { openDesk, type StewardTab, useDesk } from "../desk/stewardDesk"
import { useAnswersInline, useWatchedKeyboard } from "../desk/useAnswersInline"
import { StewardArtifactReaderSheet } from "../library/StewardArtifactReaderSheet"
import { PRACTICE_QUICK_PLAYS } from "../prompts/practicePrompts"
import { StewardPromptsModal } from "../prompts/StewardPromptsModal"
import { DeskHeader } from "./DeskHeader"
import { NothingKnown } from "./NothingKnown"
import { OfflineBanner } from "./OfflineBanner"
import { OtherPages } from "./OtherPages"

interface OpenStewardProps {
  readonly environmentId: string
  /** The case from which the lawyer came. */
  readonly givenProject: { readonly id: string; readonly title: string } | null
  readonly firstTab: StewardTab
  readonly isSeen: boolean
  readonly onOpenShowcase: () => void
}

/** The frame around one steward's pages. Each part reads the cells that it needs. */
export function OpenSteward(props: OpenStewardProps) {
  const { environmentId, firstTab, givenProject, isSeen, onOpenShowcase } = props
  const navigation = useNavigation()
  const [desk] = useState(() =>
    openDesk(environmentId, (projectId) => navigation.navigate("CaseThreads", { environmentId, projectId }), {
      tab: firstTab,
      project: firstTab === "chat" ? givenProject : null
    })
  )
  // Fetches the cases, because the cards show each case's cause of action.
  useKnown([caseListAtom({ environmentId: EnvironmentId.make(environmentId), input: {} })], isSeen)
  useWatchedKeyboard(desk)
  const dictation = useDictation(desk)
  const tab = useDesk(desk, "tab")
  const isChat = tab === "chat"
  const answersInline = useAnswersInline(desk)
  const isKnown = useAtomValue(stewardSnapshotAtom(environmentId), (snapshot) => snapshot !== null)
  const silence = useAtomValue(stewardSilenceAtom(environmentId))
  const isStale = useAtomValue(isStewardStaleAtom(environmentId))
  return (
    <>
      <DeskHeader desk={desk} isSeen={isSeen} />
      {isKnown ? (
        <>
          <View className="min-h-0 flex-1" style={{ display: isChat ? "flex" : "none" }}>
            <StewardChatTab desk={desk} plays={PRACTICE_QUICK_PLAYS} isSeen={isSeen} />
          </View>
          <OtherPages desk={desk} />
        </>
      ) : (
        <NothingKnown
          isExpected={silence !== "away"}
          failing={silence === "failing" ? environmentId : null}
        />
      )}
      {isStale && <OfflineBanner desk={desk} />}
      {!answersInline && <StewardComposer desk={desk} dictation={dictation} />}
      <StewardCenterModal desk={desk} onOpenShowcase={onOpenShowcase} />
      <StewardPromptsModal desk={desk} />
      <StewardArtifactReaderSheet desk={desk} />
    </>
  )
}
