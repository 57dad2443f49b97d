import { COMPUTER_SILENT } from "../theme/errorTexts"

/** What a computer answers, or a failure once it has taken too long. One that never answers would hold up whoever waits. */
export const within = async <A>(limitMs: number, answer: Promise<A>): Promise<A> => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeUp = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(COMPUTER_SILENT)), limitMs)
  })
  return Promise.race([answer, timeUp]).finally(() => clearTimeout(timer))
}
