import { answerTo } from "../../agent/answers.ts"
import type { Question, Script } from "../../agent/script.ts"
import { datedFrom } from "../practiceCase.ts"
import { UNTIDY_REPLIES } from "./replies.ts"

const TURNS = UNTIDY_REPLIES.flatMap(({ turns }) => turns)

/** Asked a question of its past in the same words, the agent gives the same answer: it can be seen growing. */
export const sayAgain = (question: Question, mode: "default" | "plan"): Script => {
  const turn = TURNS.find(({ ask }) => ask.trim() === question.text.trim())
  return turn === undefined ? answerTo(question, mode) : again(turn)
}

function* again({ answer, meta }: (typeof TURNS)[number]): Script {
  yield { do: "say", text: datedFrom(Date.now())(answer), ...(meta && { meta }) }
}
