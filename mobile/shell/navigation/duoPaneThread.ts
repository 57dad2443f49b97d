import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import type { MainTabKey } from "../../theme/navigation/feature"
import type { DuoPaneDirection } from "./duoPane"

interface OpenRoute {
  readonly name: string
  readonly params?: object | undefined
}

type DuoPaneThreadPlan = {
  readonly type: "push-thread" | "pop-thread"
  readonly thread: ScopedThreadRef
} | null

/** The conversation that a route shows. */
export const threadOfRoute = (params: object | undefined): ScopedThreadRef | null => {
  const { environmentId, threadId } = { ...params } as Partial<Record<string, unknown>>
  return typeof environmentId === "string" && typeof threadId === "string"
    ? { environmentId: EnvironmentId.make(environmentId), threadId: ThreadId.make(threadId) }
    : null
}

/** Like a case, a conversation stays open when a foldable opens or closes: beside its list, or over it. */
export const planDuoPaneThread = ({
  direction,
  routes,
  selectedMainTab,
  threadBeside
}: {
  readonly direction: DuoPaneDirection
  /** The open screens, the one on top last. */
  readonly routes: ReadonlyArray<OpenRoute>
  readonly selectedMainTab: MainTabKey
  readonly threadBeside: ScopedThreadRef | null
}): DuoPaneThreadPlan => {
  const [below, top] = routes.slice(-2)
  if (direction === "to-single") {
    const isShown = routes.at(-1)?.name === "MainTabs" && selectedMainTab === "chats"
    return isShown && threadBeside !== null ? { type: "push-thread", thread: threadBeside } : null
  }
  // A conversation over another screen belongs to that screen: the way back must lead there.
  if (below?.name !== "MainTabs" || top?.name !== "Thread") return null
  const thread = threadOfRoute(top.params)
  return thread && { type: "pop-thread", thread }
}
