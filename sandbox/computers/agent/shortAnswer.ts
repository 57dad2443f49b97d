import type { VeskoraWorkbenchEvent } from "@quarnix/contracts/product/workbenchMethods"
import { compareText } from "@quarnix/shared/compareText"
import { withCommas } from "@quarnix/shared/withCommas"
import { factsOf } from "../cases/caseFacts.ts"
import type { Computer } from "../computer.ts"
import { WORKBENCH } from "../orchestration/seedConversations.ts"
import { Workbench } from "../workbench/workbench.ts"

type AskedComputer = Pick<Computer, "documents" | "orchestration">

/** The dates that are still ahead, the next one first. */
const datesAhead = (computer: AskedComputer): ReadonlyArray<VeskoraWorkbenchEvent> => {
  const now = new Date().toLocaleString("sv-SE").replace(" ", "T")
  return (
    new Workbench(computer)
      .snapshot()
      // A date without an hour is still ahead on its own day.
      .events.filter(({ completedAt, startsAt }) => !completedAt && startsAt >= now.slice(0, startsAt.length))
      .toSorted((a, b) => compareText(a.startsAt, b.startsAt))
  )
}

const written = ({ startsAt }: VeskoraWorkbenchEvent) => startsAt.replace("T", " ")

/** The sum in dispute, the next deadline and the next hearing, as the case's page and the calendar have them now. */
const caseInShort = (computer: AskedComputer, projectId: string): string => {
  const { amountInDisputeCents: cents } = factsOf(projectId)
  const dates = datesAhead(computer).filter((date) => date.projectId === projectId)
  const deadline = dates.find(({ kind }) => kind === "deadline")
  const hearing = dates.find(({ kind }) => kind === "hearing")
  return [
    ...(cents === null ? [] : [`标的 ${withCommas((cents / 100).toFixed(cents % 100 === 0 ? 0 : 2))} 元`]),
    ...(deadline === undefined ? [] : [`最近的期限是 ${written(deadline)}（${deadline.title}）`]),
    hearing === undefined ? "日程里还没有开庭" : `下次开庭是 ${written(hearing)}（${hearing.title}）`
  ].join("，")
}

/** What a computer knows at once about a question: of its case, or else when the next hearing of all cases is. */
export const shortAnswer = (
  computer: AskedComputer,
  question: string,
  about: { readonly id: string; readonly title: string } | undefined
): string => {
  if (about !== undefined && about.id !== WORKBENCH) {
    return `关于「${about.title}」：${caseInShort(computer, about.id)}。`
  }
  if (!/开庭|今天/.test(question)) {
    return "这个问题没有写明是哪个案件，或者案件不在这台电脑上。"
  }
  const hearing = datesAhead(computer).find(({ kind }) => kind === "hearing")
  if (hearing === undefined) return "这台电脑的日程里没有开庭。"
  const { projectTitle, title } = hearing
  return `下次开庭是 ${written(hearing)}：${projectTitle == null ? title : `${projectTitle}，${title}`}。`
}
