import { useAtomValue } from "@effect/atom-react/Hooks"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ReactNode } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import { whenBack } from "../../connection/away"
import { useReachability } from "../../connection/computers/reachability"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { environmentThreadDetails } from "../../outbox/delivery/environmentThreadDetails"
import { joinClasses } from "../../theme/joinClasses"
import { DecidingView } from "../../theme/presses/DecidingView"
import { AppText } from "../../theme/text/AppText"
import { ControlPill } from "../../theme/views/ControlPill"
import { ControlPillMenu } from "../../theme/views/menu/ControlPillMenu"
import { ApprovalInfo, FailedResponse } from "./ApprovalInfo"
import { respondToApproval, useThreadApprovalResponse } from "./approvalResponse"
import {
  visibleApprovalOptions,
  approvalKey,
  approvalWarning,
  decidedLabel,
  fitsListCard,
  pendingApprovalTitle,
  spokenApproval
} from "./approvalTexts"
import { derivePendingRequests, type PendingApproval } from "./pendingRequests"
import { RequestView } from "./RequestView"

const requestsAtom = threadFamily("card-requests", (get, thread) =>
  derivePendingRequests(get(environmentThreadDetails.activitiesAtom(thread)))
)

interface MainButtonProps {
  readonly label: string
  readonly isBusy?: boolean
  readonly disabled?: boolean
  /** What screen readers say after the label. */
  readonly hint?: string
  readonly onPress: () => void
}

function MainButton({ disabled = false, hint, isBusy = false, label, onPress }: MainButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint={hint}
      aria-busy={isBusy}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "min-h-11 min-w-0 flex-1 flex-row items-center justify-center gap-2 rounded-full bg-primary px-4 active:opacity-60",
        isBusy && "opacity-60"
      )}
    >
      {isBusy && <ActivityIndicator size="small" colorClassName="accent-primary-foreground" />}
      <AppText numberOfLines={1} className="font-orvel-bold text-sm text-primary-foreground">
        {label}
      </AppText>
    </Pressable>
  )
}

function RequestBox({ children }: { readonly children: ReactNode }) {
  return <View className="gap-1 rounded-2xl bg-subtle px-3 py-2.5">{children}</View>
}

interface ApprovalFooterProps {
  readonly thread: ScopedThreadRef
  readonly approval: PendingApproval
  readonly onOpenThread: () => void
}

function ApprovalFooter({ approval, onOpenThread, thread }: ApprovalFooterProps) {
  const { decision, error, isResponding } = useThreadApprovalResponse(thread, approval)
  const options = visibleApprovalOptions(approval)
  const accept = options.find((option) => option.decision === "accept")
  const warning = approvalWarning(approval)
  const isReadHere = fitsListCard(approval)
  const isDecided = isResponding || decision !== null
  const others = options.filter((option) => option !== accept)
  return (
    <>
      {error !== null && <FailedResponse error={error} />}
      <RequestBox>
        <AppText className="font-orvel-medium text-sm">{pendingApprovalTitle(approval)}</AppText>
        <ApprovalInfo approval={approval} />
        {approval.detail !== undefined && (
          <AppText numberOfLines={isReadHere ? undefined : 3} className="text-sm text-foreground-secondary">
            {approval.detail}
          </AppText>
        )}
        {warning !== undefined && <AppText className="text-sm text-warning-foreground">{warning}</AppText>}
      </RequestBox>
      <View className="flex-row items-center gap-2">
        {accept !== undefined && isReadHere ? (
          <MainButton
            label={decision === null ? accept.label : decidedLabel(decision)}
            hint={spokenApproval(approval)}
            isBusy={isDecided}
            disabled={isDecided}
            onPress={() => void respondToApproval(thread, approval, accept.decision)}
          />
        ) : (
          <MainButton label="去处理" onPress={onOpenThread} />
        )}
        {others.length > 0 && isReadHere && !isDecided && (
          <ControlPillMenu
            title={pendingApprovalTitle(approval)}
            accessibilityLabel="更多审批选项"
            actions={others.map((option, index) => ({
              id: `${index}`,
              title: option.label,
              ...(option.decision === "decline" && { attributes: { destructive: true } })
            }))}
            onPressAction={({ nativeEvent }) => {
              const option = others[Number(nativeEvent.event)]
              if (option !== undefined) void respondToApproval(thread, approval, option.decision)
            }}
          >
            <ControlPill accessibilityLabel="更多审批选项" icon="ellipsis" className="bg-subtle" />
          </ControlPillMenu>
        )}
      </View>
    </>
  )
}

/** Shown while the phone only knows from the list that the conversation waits, and has not read the request itself. */
const useNothingReadYet = (environmentId: EnvironmentId): string => {
  const isOffline = useIsPhoneOffline()
  return useReachability(environmentId) === "away" ? `${whenBack(isOffline)}才能看到请求` : "正在读取请求…"
}

interface ThreadCardPendingRequestProps {
  readonly thread: ScopedThreadRef
  /** What the list says that the conversation waits for. */
  readonly mode: "approval" | "input"
  readonly onOpenThread: () => void
}

/** Below a conversation in a list: what it waits for, and what can be decided without opening it. */
export function ThreadCardPendingRequest({ mode, onOpenThread, thread }: ThreadCardPendingRequestProps) {
  const { approvals, userInputs } = useAtomValue(requestsAtom(thread))
  const [approval] = mode === "approval" ? approvals : []
  const nothingReadYet = useNothingReadYet(thread.environmentId)
  const question = mode === "input" ? userInputs[0]?.questions[0]?.question : undefined
  const Holder = approval === undefined ? DecidingView : RequestView
  return (
    // The button that approves must not appear under a finger that was about to open this conversation or another one.
    <Holder key={approval ? approvalKey(approval) : mode} className="gap-2 px-4 pb-3">
      {approval === undefined ? (
        <>
          <RequestBox>
            <AppText numberOfLines={3} className="text-sm text-foreground-secondary">
              {question ?? nothingReadYet}
            </AppText>
          </RequestBox>
          <View className="flex-row">
            <MainButton label={question === undefined ? "去处理" : "去回答"} onPress={onOpenThread} />
          </View>
        </>
      ) : (
        <ApprovalFooter approval={approval} thread={thread} onOpenThread={onOpenThread} />
      )}
    </Holder>
  )
}
