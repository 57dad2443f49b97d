import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraAssistantArtifact } from "@quarnix/contracts/product/assistantSnapshot"
import { useNavigation } from "@react-navigation/native"
import { useRef, useState } from "react"
import { View } from "react-native"
import { usePreferredName } from "../../account/preferredNameStore"
import { caseListAtom } from "../../cases/caseListAtom"
import type { ComposerEditorHandle } from "../../composer/editor/ComposerEditor"
import { useKnown } from "../../connection/cachedQuery"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useGoBack } from "../../theme/navigation/useGoBack"
import type { ConversationListRef } from "../../theme/views/conversation/conversationListProps"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import {
  askSteward,
  commandSteward,
  decideCard,
  patrolNow,
  SENDING,
  STOPPING,
  stopSteward,
  useBusyIds
} from "../chat/pressing"
import { StewardChatTab } from "../chat/StewardChatTab"
import type { StewardInputAttachment } from "../composer/inputAttachments"
import { StewardComposer } from "../composer/StewardComposer"
import { useDictation } from "../composer/useDictation"
import { useStewardInput } from "../composer/useStewardInput"
import { StewardCenterModal } from "../center/StewardCenterModal"
import { setAssistantAutonomyTier, toggleAssistantRoutine } from "../data/assistantCommands"
import type { AssistantState } from "../data/useAssistant"
import { StewardArtifactReaderSheet } from "../library/StewardArtifactReaderSheet"
import { StewardLibraryTab } from "../library/StewardLibraryTab"
import { stewardComposerKeyboardLayout } from "../look/composerLayout"
import { StewardWorkMark } from "../look/StewardWorkMark"
import type { StewardBriefLink } from "../messages/stewardBlocks"
import type { StewardPageProps } from "../pages/stewardPageProps"
import { PRACTICE_QUICK_PLAYS } from "../prompts/practicePrompts"
import { StewardPromptsModal } from "../prompts/StewardPromptsModal"
import { scopeAssistantSnapshot } from "../rules/assistantSummary"
import { assistantActionPolicy } from "../rules/cardActions"
import { assistantDisplayName } from "../rules/labels"
import { StewardTasksTab } from "../tasks/StewardTasksTab"
import { StewardTodayTab } from "../today/StewardTodayTab"
import { NothingKnown } from "./NothingKnown"
import { OfflineBanner } from "./OfflineBanner"
import {
  STEWARD_CONTENT_TOP_GAP,
  StewardHeader,
  useStewardHeaderBottom,
  type StewardTab
} from "./StewardHeader"

const BANNER_GAP = 58
/** Below the header, beside what floats there. */
const BANNER_TOP = 12

function Loading() {
  return (
    <View className="flex-1 items-center justify-center">
      <StewardWorkMark size={26} />
    </View>
  )
}

interface OpenStewardProps {
  readonly environmentId: string
  /** The case from which the lawyer came. */
  readonly givenProject: { readonly id: string; readonly title: string } | null
  readonly assistant: AssistantState
  readonly isSeen: boolean
  readonly onOpenShowcase: () => void
}

const PAGES = [
  { tab: "today", Page: StewardTodayTab },
  { tab: "tasks", Page: StewardTasksTab },
  { tab: "library", Page: StewardLibraryTab }
] as const

/** Each is drawn when it is first opened, and stays as it was left. */
function OtherPages({
  activeTab,
  page
}: {
  readonly activeTab: StewardTab
  readonly page: StewardPageProps
}) {
  const [opened, setOpened] = useState<ReadonlyArray<StewardTab>>([])
  if (!opened.includes(activeTab)) setOpened([...opened, activeTab])
  return PAGES.filter(({ tab }) => opened.includes(tab)).map(({ Page, tab }) => (
    <View key={tab} className="min-h-0 flex-1" style={{ display: tab === activeTab ? "flex" : "none" }}>
      <Page {...page} />
    </View>
  ))
}

export function OpenSteward(props: OpenStewardProps) {
  const { assistant, environmentId, givenProject, isSeen, onOpenShowcase } = props
  const { actions, offlineSync, queuedIds, reachable, refresh, snapshot } = assistant
  // While the computer cannot be reached its version is unknown, and nothing may say that it is too old.
  const v2 = assistant.v2 || !reachable
  const steward = { environmentId, reachable, offlineSync, v2 }
  const environmentLabel = assistant.environmentLabel ?? "电脑"
  const navigation = useNavigation()
  const goBack = useGoBack()
  const insets = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const name = assistantDisplayName(usePreferredName())
  const [known] = useKnown(
    [caseListAtom({ environmentId: EnvironmentId.make(environmentId), input: {} })],
    isSeen
  )
  const busyIds = useBusyIds(environmentId)

  const [activeTab, setActiveTab] = useState<StewardTab>("chat")
  const [project, setProject] = useState(givenProject)
  const [sheet, setSheet] = useState<"center" | "prompts" | null>(null)
  const [artifact, setArtifact] = useState<VeskoraAssistantArtifact | null>(null)
  const [inlineInputCardId, setInlineInputCardId] = useState<string | null>(null)
  const [composerHeight, setComposerHeight] = useState(0)
  const list = useRef<ConversationListRef>(null)
  const field = useRef<ComposerEditorHandle>(null)
  const input = useStewardInput(environmentId, project?.id ?? null, reachable)

  const dictation = useDictation({
    environmentId,
    projectId: project?.id ?? null,
    onText: (text) => {
      setActiveTab("chat")
      input.addSpoken(text)
      field.current?.focus()
    }
  })

  const scoped = snapshot && scopeAssistantSnapshot(snapshot, project?.id ?? null)
  const policy = assistantActionPolicy(snapshot, actions)
  const isChat = activeTab === "chat"
  const answersInline = isChat && scoped !== null && scoped.waiting.some(({ id }) => id === inlineInputCardId)

  const { closedBottom, stickyOffset } = stewardComposerKeyboardLayout({ safeAreaBottom: insets.bottom })
  const bottomClearance = Math.max(composerHeight, closedBottom + 50) + 10
  const chatClearance = answersInline
    ? Math.max(insets.bottom, 16) + keyboardHeight
    : bottomClearance + Math.max(0, keyboardHeight - stickyOffset.opened)
  const headerBottom = useStewardHeaderBottom()
  const isStale = !reachable && snapshot !== null
  const topPadding = headerBottom + (isStale ? BANNER_GAP : STEWARD_CONTENT_TOP_GAP)

  const toEnd = () => list.current?.scrollToEnd({ animated: false })
  const showChat = () => {
    setActiveTab("chat")
    toEnd()
  }
  const leaveCase = () => {
    setProject(null)
    toEnd()
  }
  const selectTab = (tab: StewardTab) => {
    if (tab === "chat") {
      if (isChat) list.current?.scrollToEnd({ animated: true })
    } else {
      field.current?.blur()
      setProject(null)
      void refresh()
    }
    setActiveTab(tab)
  }
  const ask = (text: string, attachments: ReadonlyArray<StewardInputAttachment> = []) =>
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
        return selectTab("today")
      case "handoff":
        return selectTab("tasks")
      case "artifact": {
        const found = snapshot?.artifacts?.find(({ id }) => id === link.artifactId)
        return found ? setArtifact(found) : selectTab("library")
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
      />
      {snapshot === null && (reachable ? <Loading /> : <NothingKnown />)}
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
            topPadding={topPadding}
            bottomClearance={chatClearance}
            onRefresh={refresh}
            onSend={ask}
            onBriefAction={followBrief}
            onFocusProject={focusProject}
            onLeaveCase={leaveCase}
            onOpenPrompts={openPrompts}
            onInlineInputFocusChange={setInlineInputCardId}
          />
        </View>
      )}
      {snapshot !== null && (
        <OtherPages
          activeTab={activeTab}
          page={{
            environmentLabel,
            snapshot,
            policy,
            busyIds,
            v2Supported: v2,
            topPadding,
            bottomClearance,
            onDecide: (...decision) => decideCard(environmentId, ...decision),
            onFocusProject: focusProject,
            onGoChat: showChat,
            onGoTasks: () => selectTab("tasks"),
            onOpenArtifact: setArtifact,
            onRefresh: refresh,
            onToggleRoutine: ({ enabled, id }) =>
              void commandSteward(environmentId, id, () =>
                toggleAssistantRoutine({ environmentId, routineId: id, enabled: !enabled })
              )
          }}
        />
      )}
      {isStale && (
        <OfflineBanner
          environmentId={environmentId}
          offlineSync={offlineSync}
          top={headerBottom + BANNER_TOP}
        />
      )}
      {!answersInline && (
        <StewardComposer
          draft={input.text}
          attachments={input.attachments}
          isChat={isChat}
          online={reachable}
          v2Supported={v2}
          running={snapshot?.conversationStatus === "running"}
          sending={busyIds.has(SENDING)}
          stopping={busyIds.has(STOPPING)}
          fieldRef={field}
          onChangeDraft={input.write}
          onHeightChange={setComposerHeight}
          onJumpToChat={() => setActiveTab("chat")}
          onPasteImages={input.paste}
          onPickCamera={input.pickCamera}
          onPickFiles={input.pickFiles}
          onPickLibrary={input.pickLibrary}
          onRemoveAttachment={input.remove}
          onOpenPrompts={openPrompts}
          onRunPatrol={patrol}
          onSend={() => void input.send(ask)}
          onStop={() => void stopSteward(steward)}
          voicePhase={dictation.phase}
          onToggleVoice={dictation.toggle}
          onCancelVoice={dictation.cancel}
        />
      )}
      <StewardCenterModal
        visible={sheet === "center"}
        onClose={closeSheet}
        snapshot={snapshot}
        name={name}
        environmentLabel={environmentLabel}
        online={reachable}
        v2Supported={v2}
        busy={busyIds.size > 0}
        onOpenPrompts={openPrompts}
        onOpenShowcase={onOpenShowcase}
        onRunPatrol={patrol}
        onSetRuleTier={(ruleId, tier) =>
          void commandSteward(environmentId, `rule:${ruleId}`, () =>
            setAssistantAutonomyTier({ environmentId, ruleId, tier })
          )
        }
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
