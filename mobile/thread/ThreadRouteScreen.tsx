import { useAtomValue } from "@effect/atom-react/Hooks"
import { AVAILABLE_CONNECTION_STATE } from "@quarnix/client-runtime/connection/connectionState"
import { presentConnectionState } from "@quarnix/client-runtime/connection/presentation"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { threadHasOlderTurns } from "@quarnix/client-runtime/state/threads/threadProjection"
import { requestOlderThreadTurns } from "@quarnix/client-runtime/state/threads/threadRequests"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { useNavigation, useRoute } from "@react-navigation/native"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { View } from "react-native"
import { environmentCatalog } from "../connection/environmentCatalog"
import { useThreadShell } from "../connection/environmentThreadShells"
import { environmentThreadDetails, threadEnvironment } from "../connection/environmentThreads"
import { useAtomCommand } from "../connection/useAtomCommand"
import { projectThreadContentPresentation } from "../feed/contentPresentation"
import { buildThreadFeed, type ThreadFeedEntry } from "../feed/threadFeed"
import { RichBlockHostProvider } from "../markdown/cards/host/RichBlockHostProvider"
import { userFacingErrorText } from "../theme/errorTexts"
import { useGoBack } from "../theme/navigation/useGoBack"
import { LoadingScreen } from "../theme/brand/LoadingScreen"
import { relativeTime } from "../theme/relativeTime"
import { AppText } from "../theme/text/AppText"
import { useNow } from "../theme/useNow"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { EmptyState } from "../theme/views/EmptyState"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { deriveActiveWorkStartedAt, isSessionRunning } from "./activeWork"
import type { SentMessage } from "./messageDraft"
import { ThreadDetailScreen } from "./ThreadDetailScreen"
import { useSelectedThreadRequests } from "./useSelectedThreadRequests"
import { useThreadComposerState } from "./useThreadComposerState"

export interface ThreadRouteScreenProps {
  readonly route: { readonly params?: object | undefined }
}

/** A link gives every parameter as text, and a repeated one as a list. */
const textParameter = (params: object | undefined, name: string): string | null => {
  const value = (params as Readonly<Record<string, unknown>> | undefined)?.[name]
  const first: unknown = Array.isArray(value) ? value[0] : value
  return typeof first === "string" && first.trim() !== "" ? first : null
}

const useConnection = (environmentId: EnvironmentId) => {
  const state = useAtomValue(environmentCatalog.stateAtom(environmentId))
  return presentConnectionState(AsyncResult.getOrElse(state, () => AVAILABLE_CONNECTION_STATE))
}

function Header({ title }: { readonly title: string }) {
  return <AndroidScreenHeader title={title} onBack={useGoBack()} />
}

/** With a way back: a computer that sleeps is waited for without end. */
function OpeningScreen() {
  return (
    <View className="flex-1 bg-screen">
      <Header title="会话" />
      <LoadingScreen message="正在打开会话…" messagePlacement="above-spinner" />
    </View>
  )
}

/** What is shown was true then. Nobody should take it for the present. */
function AgeLine({ updatedAt }: { readonly updatedAt: string }) {
  const now = useNow()
  return (
    <AfterAMoment>
      <AppText className="px-4 py-1 text-center text-xs text-foreground-muted">
        {`显示的是本机保存的内容，更新于${relativeTime(updatedAt, now)}`}
      </AppText>
    </AfterAMoment>
  )
}

/** Stands at the end, whatever the clock of this phone says. */
const sentMessageEntry = ({ createdAt, messageId, state, text }: SentMessage): ThreadFeedEntry => ({
  type: "message",
  id: messageId,
  createdAt,
  isSending: state === "sending",
  message: {
    id: messageId,
    role: "user",
    text,
    turnId: null,
    streaming: false,
    createdAt,
    updatedAt: createdAt
  }
})

/** Messages go out at once. */
const NONE_QUEUED = [] as const

/** What the screen takes from the list's record of the thread, which changes with every word of a reply. */
type ThreadSummary = Pick<
  ScopedThreadShell,
  | "environmentId"
  | "id"
  | "interactionMode"
  | "latestTurn"
  | "modelSelection"
  | "runtimeMode"
  | "session"
  | "title"
>

function ThreadContent({ thread }: { readonly thread: ThreadSummary }) {
  const { environmentId, id: threadId } = thread
  const ref = { environmentId, threadId }
  const connection = useConnection(environmentId)
  const { entries } = useAtomValue(environmentCatalog.catalogValueAtom)
  const state = useAtomValue(environmentThreadDetails.stateAtom(ref))
  const { data, status } = state
  const messages = useAtomValue(environmentThreadDetails.messagesAtom(ref))
  const activities = useAtomValue(environmentThreadDetails.activitiesAtom(ref))
  // The list knows of a new turn while the thread itself is still loading.
  const { latestTurn, session } = data ?? thread
  const composer = useThreadComposerState(thread, messages)
  const { sentMessage } = composer
  const feed = buildThreadFeed({ messages, activities, latestTurn, session })
  const shownFeed = sentMessage === null ? feed : [...feed, sentMessageEntry(sentMessage)]
  const requests = useSelectedThreadRequests(ref, activities)
  const interrupt = useAtomCommand(threadEnvironment.interruptTurn, "thread interrupt")
  const reconnect = useAtomCommand(environmentCatalog.retryNow, "environment reconnect")

  const navigation = useNavigation()
  const mendConnection = () => {
    // Trying again cures no expired credentials. What does stands beside the computer.
    if (connection.phase === "error" && connection.blockedReason !== "replaced")
      navigation.navigate("Connections")
    else void reconnect(environmentId)
  }

  const stop = () => {
    if (!isSessionRunning(session)) return
    const turnId = session?.activeTurnId
    void interrupt({ environmentId, input: { threadId, ...(turnId && { turnId }) } })
  }

  return (
    <View className="flex-1 bg-thread-canvas">
      <Header title={thread.title} />
      {data !== undefined && (status === "cached" || connection.phase !== "connected") && (
        <AgeLine updatedAt={data.updatedAt} />
      )}
      <RichBlockHostProvider
        environmentId={environmentId}
        threadId={threadId}
        feed={shownFeed}
        queuedMessages={NONE_QUEUED}
        onSendText={composer.onSendText}
      >
        <ThreadDetailScreen
          {...requests}
          selectedThreadFeed={shownFeed}
          contentPresentation={projectThreadContentPresentation({
            hasDetail: data !== undefined,
            detailDeleted: status === "deleted",
            detailError:
              state.error === undefined
                ? null
                : userFacingErrorText(state.error, "电脑没有给出这条会话，请稍后重试。"),
            connectionState: connection.phase
          })}
          threadSyncStatus={status}
          connectionStateLabel={connection.phase}
          connectionError={connection.error}
          connectionBlockedReason={connection.blockedReason}
          environmentLabel={entries.get(environmentId)?.target.label}
          activeWorkStartedAt={deriveActiveWorkStartedAt(latestTurn, session)}
          running={isSessionRunning(session)}
          draftMessage={composer.draftMessage}
          sending={sentMessage?.state === "sending"}
          onChangeDraftMessage={composer.onChangeDraftMessage}
          onSendMessage={composer.onSendMessage}
          onStopThread={stop}
          onReconnectEnvironment={mendConnection}
          sendRejection={
            composer.sendRejection === null
              ? null
              : { reason: composer.sendRejection, onDismiss: composer.onDismissSendRejection }
          }
          loadEarlier={
            threadHasOlderTurns(state)
              ? {
                  loading: state.page?.loadingOlder === true,
                  onLoadEarlier: () => void requestOlderThreadTurns(environmentId, threadId)
                }
              : null
          }
        />
      </RichBlockHostProvider>
    </View>
  )
}

function KnownThread({ environmentId, threadId }: ScopedThreadRef) {
  const thread = useThreadShell({ environmentId, threadId })
  const { entries, isReady } = useAtomValue(environmentCatalog.catalogValueAtom)
  const { phase } = useConnection(environmentId)
  // What a removed computer said last is still at hand, and is shown no more.
  const isRemoved = isReady && !entries.has(environmentId)
  if (thread !== null && !isRemoved) {
    const { interactionMode, latestTurn, modelSelection, runtimeMode, session, title } = thread
    return (
      <ThreadContent
        key={threadKey({ environmentId, threadId })}
        thread={{
          environmentId,
          id: threadId,
          interactionMode,
          latestTurn,
          modelSelection,
          runtimeMode,
          session,
          title
        }}
      />
    )
  }
  if (!isReady || (!isRemoved && (phase === "connecting" || phase === "reconnecting")))
    return <OpeningScreen />
  return (
    <View className="flex-1 bg-screen">
      <Header title="会话" />
      <View className="flex-1 justify-center">
        <EmptyState variant="plain" title="会话不可用" detail="当前移动端快照中没有此会话。" />
      </View>
    </View>
  )
}

/** One conversation with an agent, as the route names it. */
export function ThreadRouteScreen({ route: { params } }: ThreadRouteScreenProps) {
  const environmentId = textParameter(params, "environmentId")
  const threadId = textParameter(params, "threadId")
  return environmentId === null || threadId === null ? (
    <OpeningScreen />
  ) : (
    <KnownThread environmentId={EnvironmentId.make(environmentId)} threadId={ThreadId.make(threadId)} />
  )
}

export default function ThreadRoute() {
  return <ThreadRouteScreen route={useRoute()} />
}
