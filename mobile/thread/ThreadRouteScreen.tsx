import { useAtomValue } from "@effect/atom-react/Hooks"
import { isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { View } from "react-native"
import { useEnvironmentPresentation } from "../connection/computers/environments"
import { notKept } from "../feed/contentPresentation"
import { environmentThreadDetails } from "../outbox/delivery/environmentThreadDetails"
import { LoadingScreen } from "../theme/brand/LoadingScreen"
import { useGoBack } from "../theme/navigation/useGoBack"
import { useRouteText } from "../theme/navigation/useRouteText"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { EmptyScreen } from "../theme/views/EmptyState"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { selectedThreadAtom } from "./creation/threadCreationAtom"
import { threadContentAtom } from "./threadAtoms"
import { ThreadDetailScreen } from "./ThreadDetailScreen"
import { useCloseWhenDeleted } from "./useCloseWhenDeleted"
import { useMendConnection } from "./useMendConnection"

function OpeningScreen() {
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title="会话" onBack={useGoBack("chats")} />
      <AfterAMoment>
        <LoadingScreen message="正在打开会话…" messagePlacement="above-spinner" />
      </AfterAMoment>
    </View>
  )
}

/** Whether a thread that is in no list may still come: its computer is being asked for it. */
const isBeingAskedForAtom = threadFamily("being-asked-for", (get, thread) => {
  if (get(selectedThreadAtom(thread)) !== null) return false
  const { error, status } = get(environmentThreadDetails.stateAtom(thread))
  return error === undefined && status !== "live" && status !== "deleted"
})

/** A conversation, or why there is none: as a screen of its own, or beside a list. */
export function Thread({ thread: ref }: { readonly thread: ScopedThreadRef }) {
  const { environmentId } = ref
  const thread = useAtomValue(selectedThreadAtom(ref))
  const isBeingAskedFor = useAtomValue(isBeingAskedForAtom(ref))
  const { isReady, presentation } = useEnvironmentPresentation(environmentId)
  const content = useAtomValue(threadContentAtom(ref))
  const mendConnection = useMendConnection(environmentId)
  useCloseWhenDeleted(ref)
  // The phone still has the threads of a removed computer, but shows them no more.
  if (thread !== null && presentation !== null) {
    return <ThreadDetailScreen key={threadKey(ref)} thread={ref} />
  }
  const isAway = presentation !== null && presentation.connection.phase !== "connected"
  const mayCome = isAway ? isReachedSoon(presentation.connection) : presentation !== null && isBeingAskedFor
  if ((presentation === null && !isReady) || mayCome) return <OpeningScreen />
  if (!isAway) {
    // An archived conversation is in no list, and its computer may only be unable to read it now.
    const { detail, title } =
      content.kind === "unavailable"
        ? content
        : { title: "会话不可用", detail: "当前移动端快照中没有此会话。" }
    return <EmptyScreen screenTitle="会话" title={title} detail={detail} />
  }
  const { awaitsComputer, detail, title } = notKept(presentation.connection.phase)
  return (
    <EmptyScreen
      screenTitle="会话"
      title={title}
      detail={detail}
      actionLabel="重新连接"
      onAction={awaitsComputer ? mendConnection : undefined}
    />
  )
}

/** One conversation with an agent, as the route names it. */
export default function ThreadRouteScreen() {
  const given = useRouteText("Thread")
  const environmentId = given("environmentId")
  const threadId = given("threadId")
  return environmentId === null || threadId === null ? (
    <OpeningScreen />
  ) : (
    <Thread
      thread={{ environmentId: EnvironmentId.make(environmentId), threadId: ThreadId.make(threadId) }}
    />
  )
}
