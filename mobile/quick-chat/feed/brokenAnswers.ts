import type { BrokenTurn } from "../../feed/rows/turnRows"
import type { QuickStoredTurn } from "../store/quickConversations"

/** How an answer ended that did not come to its end. Null for any other. */
export const brokenAnswerText = ({ status, turn: { answer } }: QuickStoredTurn): string | null => {
  if (status === "failed") return answer.errorText || "这一轮没能完成。"
  if (status !== "stopped") return null
  return answer.text.trim() === "" ? "本轮已停止" : "本轮已停止，已保留已生成的内容。"
}

/** Those that the feed has to tell of, by their turns. The last one has its banner above the field. */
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
