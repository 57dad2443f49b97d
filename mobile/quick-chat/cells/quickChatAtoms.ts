import * as Atom from "effect/reactivity/Atom"
import { earlierBrokenTurns } from "../feed/brokenAnswers"
import { lastAttempts } from "../feed/lastAttempts"
import { buildQuickChatFeed, mergeQuickTurns } from "../feed/quickChatFeed"
import { getQuickConversation, listQuickConversations } from "../store/quickConversations"
import { getQuickTurnUpdate, type QuickTurnUpdate, subscribeQuickTurnUpdates } from "../turns/turnUpdates"
import { storeCell } from "./storeCell"

/** How many conversations are read first: more than fit on a screen. */
const SHOWN_FIRST = 40

/** All conversations that are in no case, the latest first. Thousands take a moment: the first are there at once. */
export const quickConversationsAtom = storeCell("quick-chat:conversations", {
  read: () => listQuickConversations(),
  readFirst: () => listQuickConversations(SHOWN_FIRST),
  failure: "无法读取对话列表。"
})

/** One conversation as it is stored. Its value is null where there is none. */
export const quickConversationAtom = Atom.family((id: string) =>
  storeCell(`quick-chat:conversation:${id}`, {
    read: () => getQuickConversation(id),
    failure: "无法读取对话。"
  })
)

/**
 * The latest state of the answer that is being written, updated with each piece. Keeps the last state when the answer has ended.
 */
export const quickTurnUpdateAtom = Atom.family((conversationId: string) =>
  Atom.make<QuickTurnUpdate | undefined>((get) => {
    get.addFinalizer(subscribeQuickTurnUpdates(conversationId, (update) => get.setSelf(update)))
    return getQuickTurnUpdate(conversationId)
  }).pipe(Atom.withLabel(`quick-chat:turn:${conversationId}`))
)

/** The turns of a conversation, the one that is being answered included. */
export const quickTurnsAtom = Atom.family((conversationId: string) =>
  Atom.make((get) =>
    mergeQuickTurns(
      get(quickConversationAtom(conversationId)).value?.turns ?? [],
      get(quickTurnUpdateAtom(conversationId))
    )
  ).pipe(Atom.withLabel(`quick-chat:turns:${conversationId}`))
)

/** The turns whose answer broke off. The last turn is left out, because a banner shows how that ended. */
export const quickBrokenTurnsAtom = Atom.family((conversationId: string) =>
  Atom.make((get) => earlierBrokenTurns(lastAttempts(get(quickTurnsAtom(conversationId))))).pipe(
    Atom.withLabel(`quick-chat:broken-turns:${conversationId}`)
  )
)

/** The turns as entries of a thread's feed. */
export const quickFeedAtom = Atom.family((conversationId: string) =>
  Atom.make((get) => buildQuickChatFeed(lastAttempts(get(quickTurnsAtom(conversationId))))).pipe(
    Atom.withLabel(`quick-chat:feed:${conversationId}`)
  )
)
