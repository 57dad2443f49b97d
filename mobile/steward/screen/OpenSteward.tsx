import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraAssistantArtifact } from "@quarnix/contracts/product/assistantSnapshot"
import { useNavigation } from "@react-navigation/native"
import { useRef, useState } from "react"
import { View } from "react-native"
import { caseListAtom } from "../../docket/caseListAtom"
import type { ComposerEditorHandle } from "../../composer/editor/ComposerEditor"
import { useKnown } from "../../connection/cachedQuery"
import { useGoBack } from "../../theme/navigation/useGoBack"
import type { ConversationScrollRef } from "../../theme/views/conversation/conversationScrollProps"
import { askSteward, patrolNow } from "../chat/pressing"
import { StewardChatTab } from "../chat/StewardChatTab"
import { StewardComposer } from "../composer/StewardComposer"
import { useDictation } from "../composer/useDictation"
import { addSpokenText, type AskSteward } from "../composer/useStewardInput"
import { StewardCenterModal } from "../center/StewardCenterModal"
import { stewardsAtom } from "../data/stewardsAtom"
import type { AssistantState } from "../data/useAssistant"
import { StewardArtifactReaderSheet } from "../library/StewardArtifactReaderSheet"
import type { StewardBriefLink } from "../messages/stewardBlocks"
import { PRACTICE_QUICK_PLAYS } from "../prompts/practicePrompts"
import { StewardPromptsModal } from "../prompts/StewardPromptsModal"
import { scopeAssistantSnapshot } from "../rules/assistantSummary"
import { assistantActionPolicy } from "../rules/cardActions"
import { NothingKnown } from "./NothingKnown"
import { OtherPages } from "./OtherPages"
import { OfflineBanner } from "./OfflineBanner"
import { StewardChoice } from "./StewardChoice"
import { StewardHeader, type StewardTab } from "./StewardHeader"
import { useAnsweredCard } from "./useAnsweredCard"
import { useStewardRoom } from "./useStewardRoom"

interface OpenStewardProps {
  readonly environmentId: string
  /** The case from which the lawyer came. */
  readonly givenProject: { readonly id: string; readonly title: string } | null
  readonly firstTab: StewardTab
  readonly assistant: AssistantState
  readonly isSeen: boolean
  readonly onOpenShowcase: () => void
}

export function OpenSteward({
  assistant,
  environmentId,
  firstTab,
  givenProject,
  isSeen,
  onOpenShowcase
}: OpenStewardProps) {
  const { actions, isComing, look, offlineSync, queuedIds, reachable, refresh, snapshot } = assistant
  // While the computer cannot be reached its version is unknown, and nothing may say that it is too old.
  const steward = { environmentId, reachable, offlineSync, v2: assistant.v2 || !reachable }
  const environmentLabel = assistant.environmentLabel ?? "电脑"
  const navigation = useNavigation()
  const goBack = useGoBack()
  const [known] = useKnown(
    [caseListAtom({ environmentId: EnvironmentId.make(environmentId), input: {} })],
    isSeen
  )

  const [activeTab, setActiveTab] = useState(firstTab)
  const [project, setProject] = useState(firstTab === "chat" ? givenProject : null)
  const [sheet, setSheet] = useState<"center" | "prompts" | null>(null)
  const [artifact, setArtifact] = useState<VeskoraAssistantArtifact | null>(null)
  const { answeredCardId, onFocusChange } = useAnsweredCard()
  const [composerHeight, setComposerHeight] = useState(0)
  const list = useRef<ConversationScrollRef>(null)
  const field = useRef<ComposerEditorHandle>(null)

  const dictation = useDictation({
    environmentId,
    projectId: project?.id ?? null,
    onText: (text) => {
      setActiveTab("chat")
      addSpokenText(environmentId, project?.id ?? null, text)
      field.current?.focus()
    }
  })

  const scoped = snapshot && scopeAssistantSnapshot(snapshot, project?.id ?? null)
  const policy = assistantActionPolicy(snapshot, actions)
  const isChat = activeTab === "chat"
  const answersInline = isChat && scoped !== null && scoped.waiting.some(({ id }) => id === answeredCardId)

  const stewards = useAtomValue(stewardsAtom)
  const isOneOfSeveral = project === null && stewards.length > 1
  const isStale = !reachable && !isComing && snapshot !== null
  const room = useStewardRoom({
    hasBanner: isStale,
    hasRowBelow: isOneOfSeveral,
    composerHeight,
    answersInline
  })

  const toEnd = () => list.current?.scrollToEnd({ animated: false })
  const showChat = () => {
    setActiveTab("chat")
    toEnd()
  }
  const leaveCase = () => {
    setProject(null)
    toEnd()
  }
  const openPage = (tab: Exclude<StewardTab, "chat">) => {
    field.current?.blur()
    setProject(null)
    look()
    setActiveTab(tab)
  }
  const selectTab = (tab: StewardTab) => {
    if (tab !== "chat") return openPage(tab)
    if (isChat) list.current?.scrollToEnd({ animated: true })
    setActiveTab("chat")
  }
  const ask: AskSteward = (text, attachments = []) =>
    askSteward(steward, { text, attachments, projectId: project?.id ?? null }, showChat)
  const focusProject = (projectId: string) => navigation.navigate("CaseThreads", { environmentId, projectId })
  const patrol = () => {
    showChat()
    void patrolNow(steward)
  }
  const openPrompts = () => setSheet("prompts")
  const followBrief = (link: StewardBriefLink) => {
    switch (link.type) {
      case "project":
        return focusProject(link.projectId)
      case "schedule":
      case "revenue":
        return openPage("today")
      case "handoff":
        return openPage("tasks")
      case "artifact": {
        const found = snapshot?.artifacts?.find(({ id }) => id === link.artifactId)
        return found ? setArtifact(found) : openPage("library")
      }
      case "files":
        return undefined
    }
  }

  const closeSheet = () => setSheet(null)
  const waiting = scoped?.waiting.length ?? 0
  return (
    <>
      <StewardHeader
        activeTab={activeTab}
        caseTitle={isChat ? (project?.title ?? null) : null}
        caseSubtitle={waiting > 0 ? `本案助理 · ${waiting} 项待确认` : "本案助理"}
        waitingCount={snapshot?.waitingCount ?? 0}
        liveActive={(scoped?.doing.length ?? 0) > 0 || snapshot?.conversationStatus === "running"}
        avatarUrl={snapshot?.avatarDataUrl ?? null}
        onLeftPress={goBack}
        onOpenCenter={() => setSheet("center")}
        onSelectTab={selectTab}
        rowBelow={
          isOneOfSeveral ? <StewardChoice stewards={stewards} shown={environmentId} isSeen={isSeen} /> : null
        }
      />
      {snapshot === null && <NothingKnown isExpected={reachable} />}
      {snapshot !== null && (
        <View className="min-h-0 flex-1" style={{ display: isChat ? "flex" : "none" }}>
          <StewardChatTab
            steward={steward}
            snapshot={snapshot}
            queuedIds={queuedIds}
            policy={policy}
            project={project}
            cases={known?.answer?.cases ?? []}
            plays={PRACTICE_QUICK_PLAYS}
            listRef={list}
            isSeen={isSeen}
            topPadding={room.topPadding}
            bottomClearance={room.chatClearance}
            onRefresh={refresh}
            onSend={ask}
            onBriefAction={followBrief}
            onFocusProject={focusProject}
            onLeaveCase={leaveCase}
            onOpenPrompts={openPrompts}
            onInlineInputFocusChange={onFocusChange}
          />
        </View>
      )}
      {snapshot !== null && (
        <OtherPages
          activeTab={activeTab}
          steward={steward}
          environmentLabel={environmentLabel}
          snapshot={snapshot}
          queuedIds={queuedIds}
          policy={policy}
          topPadding={room.topPadding}
          bottomClearance={room.bottomClearance}
          onFocusProject={focusProject}
          onGoChat={showChat}
          onGoTasks={() => openPage("tasks")}
          onOpenArtifact={setArtifact}
          onRefresh={refresh}
        />
      )}
      {isStale && (
        <OfflineBanner environmentId={environmentId} offlineSync={offlineSync} top={room.bannerTop} />
      )}
      {!answersInline && (
        <StewardComposer
          steward={steward}
          projectId={project?.id ?? null}
          dictation={dictation}
          isChat={isChat}
          running={snapshot?.conversationStatus === "running"}
          fieldRef={field}
          onHeightChange={setComposerHeight}
          onJumpToChat={() => setActiveTab("chat")}
          onAsk={ask}
          onOpenPrompts={openPrompts}
          onRunPatrol={patrol}
        />
      )}
      <StewardCenterModal
        visible={sheet === "center"}
        steward={steward}
        snapshot={snapshot}
        environmentLabel={environmentLabel}
        onClose={closeSheet}
        onOpenPrompts={openPrompts}
        onOpenShowcase={onOpenShowcase}
        onRunPatrol={patrol}
      />
      <StewardPromptsModal
        visible={sheet === "prompts"}
        onClose={closeSheet}
        defaultCaseTitle={project?.title ?? null}
        onSendPrompt={ask}
      />
      <StewardArtifactReaderSheet artifact={artifact} onClose={() => setArtifact(null)} />
    </>
  )
}
