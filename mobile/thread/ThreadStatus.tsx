import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { FloatingWorkingControl } from "../feed/status/FloatingWorkingControl"
import { threadContentAtom } from "./threadAtoms"
import { useThreadStatus } from "./useThreadStatus"

interface ThreadStatusProps {
  readonly thread: ScopedThreadRef
  readonly isEndInView: boolean
  readonly onScrollToEnd: () => void
}

export function ThreadStatus({ isEndInView, onScrollToEnd, thread }: ThreadStatusProps) {
  const { kind } = useAtomValue(threadContentAtom(thread))
  return (
    <FloatingWorkingControl
      status={useThreadStatus(thread)}
      showScrollToEnd={!isEndInView && kind === "ready"}
      onScrollToEnd={onScrollToEnd}
    />
  )
}
