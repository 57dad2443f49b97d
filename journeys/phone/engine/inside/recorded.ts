import type { Recording } from "../recording.ts"

/** Defined before this script, as text: engines read JSON faster than code. */
declare const RECORDING: string

export const recording: Recording = JSON.parse(RECORDING)

/** The next answer that was recorded for this question. The last one is given again and again. */
export const answerTo = (question: string): unknown => {
  const answers = recording.answers[question] ?? []
  return answers.length > 1 ? answers.shift() : answers[0]
}
