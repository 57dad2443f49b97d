import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { ThreadId } from "@quarnix/contracts/identifiers"
import { StackActions, useIsFocused, useNavigation, useRoute } from "@react-navigation/native"
import { useEffect, useState } from "react"
import { View } from "react-native"
import { useThreadShell } from "../../connection/environmentThreadShells"
import { relayPairingsAtom } from "../../persistence/connections/relayPairings"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { EmptyScreen, WaitingScreen } from "../../theme/views/EmptyState"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { quickConversationDisplayTitle } from "../conversations/conversationTexts"
import { resolveTransferredQuickTarget } from "../conversations/syncingComputers"
import type { QuickConversationTransfer } from "../store/conversationRows"

const TRANSFER_JUMP_TIMEOUT_MS = 10_000

/** Goes to the conversation in its case as soon as the computer shows it there. */
function OnItsWay({
  environmentId,
  onBack,
  projectTitle,
  threadId
}: {
  readonly environmentId: EnvironmentId
  readonly threadId: string
  readonly projectTitle: string
  readonly onBack: () => void
}) {
  const navigation = useNavigation()
  const { key } = useRoute()
  const isFocused = useIsFocused()
  const [isLate, setIsLate] = useState(false)
  const isThere = useThreadShell({ environmentId, threadId: ThreadId.make(threadId) }) !== null
  useEffect(() => {
    const timer = setTimeout(() => setIsLate(true), TRANSFER_JUMP_TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [])
  useEffect(() => {
    if (!isThere || !isFocused) return
    navigation.dispatch({ ...StackActions.replace("Thread", { environmentId, threadId }), source: key })
  }, [environmentId, isFocused, isThere, key, navigation, threadId])
  if (!isLate || isThere) return <WaitingScreen />
  const title = projectTitle.trim()
  return (
    <EmptyScreen
      title={`已加入案件${title && `《${title}》`}，正在同步，稍后可在案件里打开。`}
      actionLabel="返回"
      onAction={onBack}
    />
  )
}

/** A conversation that went into a case, where it goes on. */
export function TransferredConversation({
  id,
  title,
  transfer
}: {
  readonly id: string
  readonly title: string
  readonly transfer: QuickConversationTransfer
}) {
  const goBack = useGoBack("chats")
  const pairings = useAtomValue(relayPairingsAtom)
  const target = resolveTransferredQuickTarget(transfer, id, pairings?.values() ?? [])
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title={quickConversationDisplayTitle(title)} onBack={goBack} />
      {target.kind === "missing" ? (
        <EmptyScreen title={target.message} />
      ) : (
        <OnItsWay {...target} projectTitle={transfer.projectTitle} onBack={goBack} />
      )}
    </View>
  )
}
