import type { Recording } from "../recording.ts"

/** Stands before this script, as a text: JSON is read faster than a script. */
declare const RECORDING: string

export const recording: Recording = JSON.parse(RECORDING)

/** What this was answered with then. The last answer holds from then on. */
export const answerTo = (question: string): unknown => {
  const answers = recording.answers[question] ?? []
  return answers.length > 1 ? answers.shift() : answers[0]
}
