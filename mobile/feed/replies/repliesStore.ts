import { makeListeners } from "@quarnix/shared/listeners"
import { createContext, use, useSyncExternalStore } from "react"
import type { CodexArtifactTemplate } from "./directives/artifactTemplates"

/** What the replies of one feed share. Each reply reads only its own part, so that no other is drawn again while one grows. */
interface RepliesState {
  /** When the reader's day began. A time of another day is told with its date. */
  readonly today: number
  readonly finalIds: ReadonlySet<string>
  /** The last reply, if the agent can try again to answer. */
  readonly retryableId: string | null
  readonly isRetrying: boolean
  /** The reply that is being shared, one at a time. The label tells how far it is. */
  readonly shared: { readonly messageId: string; readonly label: string | null } | null
}

const NOTHING: RepliesState = {
  today: 0,
  finalIds: new Set(),
  retryableId: null,
  isRetrying: false,
  shared: null
}

export interface RepliesStore {
  readonly read: () => RepliesState
  readonly change: (changes: Partial<RepliesState>) => void
  readonly subscribe: (listener: () => void) => () => void
}

const isSameSet = (one: ReadonlySet<string>, other: ReadonlySet<string>) =>
  one.size === other.size && [...one].every((id) => other.has(id))

const isSame = (one: RepliesState, other: RepliesState) =>
  one.today === other.today &&
  isSameSet(one.finalIds, other.finalIds) &&
  one.retryableId === other.retryableId &&
  one.isRetrying === other.isRetrying &&
  one.shared === other.shared

export const makeRepliesStore = (today: number): RepliesStore => {
  const { subscribe, tell } = makeListeners()
  let state: RepliesState = { ...NOTHING, today }
  return {
    read: () => state,
    change: (changes) => {
      const next = { ...state, ...changes }
      if (isSame(next, state)) return
      state = next
      tell()
    },
    subscribe
  }
}

/** What can be done with the replies of a feed. It stays the same object while they grow. */
export interface Replies {
  readonly store: RepliesStore
  /** The whole answer that ends with a message, as text. */
  readonly textOf: (messageId: string) => string
  readonly share: (messageId: string) => void
  readonly retry: () => Promise<void>
  /** Begins a request with the template in the message field. Null where there is no such field. */
  readonly applyTemplate: ((template: CodexArtifactTemplate) => void) | null
}

/** Null where a reply can only be read. */
export const RepliesContext = createContext<Replies | null>(null)

const unchanging = () => () => undefined

export const useRepliesState = <A>(select: (state: RepliesState) => A): A => {
  const store = use(RepliesContext)?.store
  return useSyncExternalStore(store?.subscribe ?? unchanging, () => select(store?.read() ?? NOTHING))
}
