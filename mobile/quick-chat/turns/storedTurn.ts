import type { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { makePasses } from "@quarnix/shared/passes"
import { appState } from "../../platform/device/appState"
import { saveBeforeEnd } from "../../platform/device/savedBeforeEnd"
import { holdRestart } from "../../platform/device/unfinishedWork"
import { quickChatDatabase } from "../store/quickChatDatabase"
import { type QuickTurnStatus, saveGrowingTurn, saveQuickTurn } from "../store/quickConversations"
import { nextTitleTimestamp } from "../store/quickTitles"

/** As with titles: a conversation is read in the order of its times, and a computer's clock may be ahead of the phone's. */
export const nowAfter = (earlier: string | undefined): string => nextTitleTimestamp(earlier, Date.now())

/** An app that ends without a word loses no more than this of an answer. */
const SAVED_EVERY_MS = 500

const NOT_KEPT = "回答没有保存下来，请先复制需要的内容。"

/**
 * Tries again when the user comes back, who may have left the app to make room on a full disk. If that is too late for the
 * screen, the answer is there the next time.
 */
const storeLater = (...turn: Parameters<typeof saveQuickTurn>): void => {
  const store = async () => {
    await saveQuickTurn(...turn)
    for (const end of ends) end()
  }
  const ends = [
    saveBeforeEnd(store),
    appState.subscribe((state) => {
      if (state === "active") store().catch(() => undefined)
    })
  ]
}

/** Keeps a turn stored as it grows: the system may end the app at any moment, and the user may sign out. */
export const keepStored = (first: QuickTurn, account: string, stop: () => void) => {
  let turn = first
  let status: QuickTurnStatus = "running"
  let isSignedOut = false

  /** `begun`: the conversation, where this is its first question. Neither is stored without the other. */
  const save = (begun?: QuickConversationMeta) => saveQuickTurn(turn, status, account, begun)
  const saveGrown = makePasses(async () => {
    if (status === "running") await saveGrowingTurn(turn, account)
  })
  const saveQuietly = () => void saveGrown().catch(() => undefined)
  let saving: ReturnType<typeof setTimeout> | undefined
  const saveSoon = () => {
    saving ??= setTimeout(() => {
      saving = undefined
      saveQuietly()
    }, SAVED_EVERY_MS)
  }
  const end = (how: QuickTurn["answer"]["status"], errorText?: string) => {
    const completedAt = nowAfter(turn.user.createdAt)
    status = how
    turn = {
      ...turn,
      answer: { ...turn.answer, status: how, completedAt, ...(errorText !== undefined && { errorText }) }
    }
  }
  const ends = [
    holdRestart("正在写的回答"),
    saveBeforeEnd(async () => {
      if (status === "running") await save()
    }),
    quickChatDatabase.beforeClosing(async () => {
      isSignedOut = true
      if (status === "running") end("stopped")
      stop()
      await save()
    })
  ]
  return {
    now: () => ({ turn, status }),
    grow: (change: Partial<QuickTurn>) => {
      turn = { ...turn, ...change }
      saveSoon()
    },
    save,
    saveQuietly,
    /** False where the conversation takes no turns any more. What was left behind by signing out is stored already. */
    finish: async (how: QuickTurn["answer"]["status"], errorText?: string): Promise<boolean> => {
      if (!isSignedOut) end(how, errorText)
      try {
        const isTaken = await save().catch(() => save())
        if (!isTaken && status === "completed") end("failed")
        return isTaken
      } catch (error) {
        if (isSignedOut) return true
        storeLater(turn, status, account)
        // What is not kept must not look as if it were.
        end("failed", NOT_KEPT)
        throw new Error(NOT_KEPT, { cause: error })
      }
    },
    release: () => {
      clearTimeout(saving)
      for (const each of ends) each()
    }
  }
}
