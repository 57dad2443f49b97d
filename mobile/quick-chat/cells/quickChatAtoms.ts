import * as Atom from "effect/reactivity/Atom"
import { buildQuickChatFeed, mergeQuickTurns } from "../feed/quickChatFeed"
import { getQuickConversation, listQuickConversations } from "../store/quickConversations"
import { getQuickTurnUpdate, type QuickTurnUpdate, subscribeQuickTurnUpdates } from "../turns/turnUpdates"
import { storeCell } from "./storeCell"

/** All conversations that are in no case, the latest first. */
export const quickConversationsAtom = storeCell(
  "quick-chat:conversations",
  listQuickConversations,
  "无法读取对话。"
)

/** One conversation as it is stored. Its value is null where there is none. */
export const quickConversationAtom = Atom.family((id: string) =>
  storeCell(`quick-chat:conversation:${id}`, () => getQuickConversation(id), "无法读取对话。")
)

/** The answer that was written last since the cell is shown, with every piece of it. */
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

/** The same as the thread's feed draws it. */
export const quickFeedAtom = Atom.family((conversationId: string) =>
  Atom.make((get) => buildQuickChatFeed(get(quickTurnsAtom(conversationId)))).pipe(
    Atom.withLabel(`quick-chat:feed:${conversationId}`)
  )
)
