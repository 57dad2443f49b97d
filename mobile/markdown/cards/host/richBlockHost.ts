import { createContext, use, useSyncExternalStore } from "react"
import { keptName } from "../../../kept/keptStore"
import type { BlockActionKind } from "../../blocks/blockActions"
import { type BlockActionTarget, type BlockMark, blockMarkLocalKey } from "../../blocks/blockMarks"
import type { RichBlockHostStore } from "./richBlockHostStore"

/** What a conversation offers the cards in it. It stays the same object while replies grow. */
export interface RichBlockHost {
  /** A name that no other conversation has. It begins with that of the computer. */
  readonly key: string
  readonly store: RichBlockHostStore
  /** The actions that the computer offers for blocks. */
  readonly blockActions: ReadonlySet<string>
  readonly canSendText: boolean
  /** When a message was written: its "明天" is the day after that. */
  readonly writtenAt: (messageId: string) => Date
  /** Sends a message of the user and tells its id, or null where none was sent. */
  readonly sendText: (text: string) => Promise<string | null>
  /** Runs an action. It tells the user of a failure itself, and leaves a mark if the action was done. */
  readonly runBlockAction: (target: BlockActionTarget, input?: object) => Promise<void>
}

/** Null for cards outside a conversation, which offer no actions. */
export const RichBlockHostContext = createContext<RichBlockHost | null>(null)

export const useRichBlockHost = (): RichBlockHost | null => use(RichBlockHostContext)

/** Which block of which message a card stands for. */
export interface RichBlockContext {
  readonly messageId: string
  readonly ordinal: number
  /** While the message is being written its blocks can only be read. */
  readonly streaming: boolean
}

const unchanging = () => () => undefined

const useHostValue = <A>(read: (store: RichBlockHostStore) => A): A | null => {
  const host = useRichBlockHost()
  return useSyncExternalStore(host?.store.subscribe ?? unchanging, () =>
    host === null ? null : read(host.store)
  )
}

export interface BlockActionState {
  /** True if the computer can do this at all. The action is `available` only once the message is finished. */
  readonly offered: boolean
  readonly available: boolean
  readonly mark: BlockMark | null
  readonly busy: boolean
  /** Starts the action, unless it is running. `delayMs` gives the window in which it was chosen time to close first. */
  readonly run: (input?: object, delayMs?: number) => void
}

/**
 * One action on a block, or on one of its items. It is not offered for an `itemIndex` of null: an item whose number on the
 * computer isn't sure.
 */
export const useBlockAction = (
  { messageId, ordinal, streaming }: RichBlockContext,
  action: BlockActionKind,
  itemIndex?: number | null
): BlockActionState => {
  const host = useRichBlockHost()
  const target: BlockActionTarget = {
    messageId,
    blockOrdinal: ordinal,
    action,
    ...(typeof itemIndex === "number" && { itemIndex })
  }
  const key = blockMarkLocalKey(target)
  const offered = host !== null && itemIndex !== null && host.blockActions.has(action)
  return {
    offered,
    available: offered && !streaming,
    mark: useHostValue((store) => store.markFor(key)),
    busy: useHostValue((store) => store.isRunning(key)) ?? false,
    run: (input, delayMs = 0) =>
      void host?.store.runOnce(key, async () => {
        if (delayMs > 0) await new Promise((resolve) => setTimeout(resolve, delayMs))
        await host.runBlockAction(target, input)
      })
  }
}

/** What the user wrote after the message, or null while its questions are open. */
export const useChoiceFollowUp = (messageId: string): string | null =>
  useHostValue((store) => store.followUpFor(messageId))

/** A name for the block that is unique among all conversations. */
export const useBlockName = ({ messageId, ordinal }: RichBlockContext): string =>
  keptName(useRichBlockHost()?.key ?? "", messageId, `${ordinal}`)
