import { useAtomValue } from "@effect/atom-react/Hooks"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { View } from "react-native"
import { whenBack } from "../connection/away"
import { useReachability } from "../connection/computers/reachability"
import { useIsPhoneOffline } from "../connection/environmentCatalog"
import { useLastContact } from "../connection/lastContact"
import { useIsBesideList } from "../frame/navigation/selectedThread"
import { environmentThreadDetails } from "../outbox/delivery/environmentThreadDetails"
import { AppText } from "../theme/text/AppText"
import { relativeTime } from "../theme/time/relativeTime"
import { useNow } from "../theme/time/useNow"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { useFreshness } from "../thread-list/useFreshness"
import { selectedThreadAtom } from "./creation/threadCreationAtom"
import { knownUntil } from "./knownUntil"
import { pendingRequestsAtom } from "./threadAtoms"

/** Whether the agent waits for something that the phone does not have, because it has only heard of it in the list. */
const lacksRequestAtom = threadFamily("lacks-request", (get, thread) => {
  const { hasPendingApprovals = false, hasPendingUserInput = false } = get(selectedThreadAtom(thread)) ?? {}
  const { approvals, userInputs } = get(pendingRequestsAtom(thread))
  return (hasPendingApprovals || hasPendingUserInput) && approvals.length + userInputs.length === 0
})

/**
 * Says how old the shown conversation is, so that nobody takes it for the present. It floats over the conversation:
 * on a bad network it comes and goes, and would move what is being read. It is left out where the list beside it says
 * the same.
 */
export function AgeLine({ thread }: { readonly thread: ScopedThreadRef }) {
  const now = useNow()
  const isListOld = useFreshness() !== null
  const known = useAtomValue(environmentThreadDetails.detailAtom(thread))
  const listed = useAtomValue(selectedThreadAtom(thread))
  const lastContactAt = useLastContact(thread.environmentId)
  const isBesideList = useIsBesideList({ ...thread, id: thread.threadId })
  // While the computer is still being connected, the request may come at any moment.
  const isAway = useReachability(thread.environmentId) === "away"
  const lacksRequest = useAtomValue(lacksRequestAtom(thread)) && isAway
  const isOffline = useIsPhoneOffline()
  if (known === null) return null
  const until = knownUntil(known, listed ?? known, lastContactAt)
  if (isBesideList && isListOld && until === lastContactAt && !lacksRequest) return null
  const text = lacksRequest
    ? // The request may have been answered on another device since.
      `${relativeTime(lastContactAt ?? until, now)}有请求等你处理，${whenBack(isOffline)}才能看到`
    : `显示的是本机保存的内容，${relativeTime(until, now)}更新`
  return (
    <AfterAMoment>
      <View pointerEvents="none" className="absolute inset-x-0 top-0 z-10 items-center px-4">
        <View className="rounded-full border border-border bg-card px-3 py-1 shadow-sm">
          <AppText className="text-center text-xs text-foreground-muted">{text}</AppText>
        </View>
      </View>
    </AfterAMoment>
  )
}
