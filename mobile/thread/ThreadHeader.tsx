import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useState } from "react"
import { View } from "react-native"
import { useLastContact } from "../connection/lastContact"
import { useIsBesideList } from "../frame/navigation/selectedThread"
import { environmentThreadDetails } from "../outbox/delivery/threadCreation"
import { useGoBack } from "../theme/navigation/useGoBack"
import { AppText } from "../theme/text/AppText"
import { relativeTime } from "../theme/time/relativeTime"
import { useNow } from "../theme/time/useNow"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { useFreshness } from "../thread-list/useFreshness"
import { selectedThreadAtom } from "./creation/threadCreationAtom"
import { knownUntil } from "./knownUntil"
import { isThreadFollowedAtom } from "./threadAtoms"
import { ThreadSettings } from "./ThreadSettings"

/**
 * What is shown was true then. Nobody should take it for the present. It floats over the conversation: on a bad network it
 * comes and goes, and would move what is being read. A list beside it says the same, unless it has heard of more.
 */
function AgeLine({ thread }: { readonly thread: ScopedThreadRef }) {
  const now = useNow()
  const isListOld = useFreshness() !== null
  const known = useAtomValue(environmentThreadDetails.detailAtom(thread))
  const listed = useAtomValue(selectedThreadAtom(thread))
  const lastContactAt = useLastContact(thread.environmentId)
  const isBesideList = useIsBesideList({ ...thread, id: thread.threadId })
  if (known === null) return null
  const until = knownUntil(known, listed ?? known, lastContactAt)
  if (isBesideList && isListOld && until === lastContactAt) return null
  const time = relativeTime(until, now)
  return (
    <AfterAMoment>
      <View pointerEvents="none" className="z-10 h-0 items-center overflow-visible px-4">
        <View className="absolute top-0 rounded-full border border-border bg-card px-3 py-1 shadow-sm">
          <AppText className="text-center text-xs text-foreground-muted">
            {`显示的是本机保存的内容，${time}更新`}
          </AppText>
        </View>
      </View>
    </AfterAMoment>
  )
}

export function ThreadHeader({ thread }: { readonly thread: ScopedThreadRef }) {
  const title = useAtomValue(selectedThreadAtom(thread))?.title ?? ""
  const isFollowed = useAtomValue(isThreadFollowedAtom(thread))
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <AndroidScreenHeader
        title={title}
        onBack={useGoBack("chats")}
        // The conversation's own edge is round there.
        hideBottomBorder
        actions={[{ accessibilityLabel: "会话设置", icon: "ellipsis", onPress: () => setIsOpen(true) }]}
      />
      <ThreadSettings thread={thread} visible={isOpen} onClose={() => setIsOpen(false)} />
      {!isFollowed && <AgeLine thread={thread} />}
    </>
  )
}
