import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useState } from "react"
import { useGoBack } from "../theme/navigation/useGoBack"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { selectedThreadAtom } from "./creation/threadCreationAtom"
import { ThreadSettings } from "./ThreadSettings"

export function ThreadHeader({ thread }: { readonly thread: ScopedThreadRef }) {
  const title = useAtomValue(selectedThreadAtom(thread))?.title ?? ""
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <AndroidScreenHeader
        title={title}
        onBack={useGoBack("chats")}
        // The conversation below the header has a round edge of its own.
        hideBottomBorder
        actions={[{ accessibilityLabel: "会话设置", icon: "ellipsis", onPress: () => setIsOpen(true) }]}
      />
      <ThreadSettings thread={thread} visible={isOpen} onClose={() => setIsOpen(false)} />
    </>
  )
}
