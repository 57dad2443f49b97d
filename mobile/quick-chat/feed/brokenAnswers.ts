import type { BrokenTurn } from "../../feed/rows/turnRows"
import type { QuickStoredTurn } from "../store/quickConversations"

/** Says how an answer broke off. Null for a complete answer. */
export const brokenAnswerText = ({ status, turn: { answer } }: QuickStoredTurn): string | null => {
  if (status === "failed") return answer.errorText || "这一轮没能完成。"
  if (status !== "stopped") return null
  return answer.text.trim() === "" ? "本轮已停止" : "本轮已停止，已保留已生成的内容。"
}

/**
 * The broken-off answers that the feed mentions, by the turn's id. The last turn is left out, because a banner above the field
 * shows how that ended.
 */
export const earlierBrokenTurns = (turns: ReadonlyArray<QuickStoredTurn>): ReadonlyMap<string, BrokenTurn> =>
  new Map(
    turns.slice(0, -1).flatMap((stored) => {
      const reason = brokenAnswerText(stored)
      if (reason === null) return []
      const { answer, id: turnId, user } = stored.turn
      const state = stored.status === "failed" ? "error" : "interrupted"
      const { completedAt } = answer
      return [[turnId, { turnId, state, startedAt: user.createdAt, completedAt, reason }]]
    })
  )
