import type { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { makePasses } from "@quarnix/shared/passes"
import { appState } from "../../platform/device/appState"
import { saveBeforeEnd } from "../../platform/device/savedBeforeEnd"
import { holdRestart } from "../../platform/device/unfinishedWork"
import { quickChatDatabase } from "../store/quickChatDatabase"
import { type QuickTurnStatus, saveGrowingTurn, saveQuickTurn } from "../store/quickConversations"
import { nextTitleTimestamp } from "../store/quickTitles"

/**
 * The current time, but always later than `earlier`. A conversation is read in the order of its times, and a computer's clock may
 * be ahead of the phone's.
 */
export const nowAfter = (earlier: string | undefined): string => nextTitleTimestamp(earlier, Date.now())

/** How often a growing answer is saved. If the app ends suddenly, no more than this is lost. */
const SAVED_EVERY_MS = 500

const NOT_KEPT = "回答没有保存下来，请先复制需要的内容。"

/**
 * Saves a turn when the user returns to the app. She may have left it to make room on a full disk. If the conversation's screen
 * is closed by then, the answer is there when it opens again.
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

  /** `begun` is the new conversation, if this is its first question. Both are stored together or not at all. */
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
    /**
     * Stores the end of the answer. False if the conversation accepts no more turns. After signing out, there is nothing left to
     * do, because the turn is stored already.
     */
    finish: async (how: QuickTurn["answer"]["status"], errorText?: string): Promise<boolean> => {
      if (!isSignedOut) end(how, errorText)
      try {
        const isTaken = await save().catch(() => save())
        if (!isTaken && status === "completed") end("failed")
        return isTaken
      } catch (error) {
        if (isSignedOut) return true
        storeLater(turn, status, account)
        // An answer that was not saved must not look as if it were.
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
