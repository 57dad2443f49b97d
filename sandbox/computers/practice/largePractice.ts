import type { PastConversation, PracticeCase } from "./practiceCase.ts"

export interface PracticeSize {
  readonly cases: number
  /** With the one in each case that is there from the beginning. */
  readonly conversations: number
}

const numbered = (title: string, number: number) => `${title}（${number}）`

/** The n-th of `count` that are spread over the life of a case, from yesterday on. */
const laterConversation = (
  { conversations, openedDaysAgo, title }: PracticeCase,
  n: number,
  count: number
): PastConversation => {
  const model = conversations[n % conversations.length]
  const [turn] = model?.turns ?? []
  const daysAgo = 1 + ((openedDaysAgo - 1) * n) / count
  return {
    title: numbered(model?.title ?? title, n + 2),
    turns: [{ daysAgo, ask: turn?.ask ?? "进展如何？", answer: turn?.answer ?? "没有新的进展。" }]
  }
}

/** One lawyer cannot be in court for all of them on one day. */
const weeksLater = ({ dates = [], toDo = [] }: PracticeCase, weeks: number) => {
  const later = (day: number) => day + weeks * 7
  return {
    dates: dates.map((date) =>
      date.day === "next sitting"
        ? { ...date, day: later(0), time: "09:30" }
        : { ...date, day: later(date.day) }
    ),
    toDo: toDo.map(({ day, title }) => ({ title, day: day === null ? null : later(day) }))
  }
}

/** At least as many cases and conversations as are asked for. The first ones stay as they are, the others resemble them. */
export const largePractice = (
  models: ReadonlyArray<PracticeCase>,
  size: PracticeSize
): ReadonlyArray<PracticeCase> => {
  const cases = Array.from({ length: Math.max(size.cases, models.length) }, (_, index) => {
    const model = models[index % models.length]!
    const copy = Math.floor(index / models.length) + 1
    if (copy === 1) return model
    // The long chat and the long site diary exist once, and not in each copy.
    const { chat: _chat, siteDiary: _siteDiary, ...short } = model
    return {
      ...short,
      ...weeksLater(model, copy - 1),
      key: `${model.key}-${copy}`,
      title: numbered(model.title, copy)
    }
  })
  const there = cases.reduce((sum, { conversations }) => sum + conversations.length + 1, 0)
  const more = Math.max(size.conversations - there, 0)
  return cases.map((each, index) => {
    const count = Math.floor((more + index) / cases.length)
    const later = Array.from({ length: count }, (_, n) => laterConversation(each, n, count))
    return { ...each, conversations: [...each.conversations, ...later] }
  })
}
