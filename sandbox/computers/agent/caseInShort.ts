import { compareText } from "@quarnix/shared/compareText"
import { withCommas } from "@quarnix/shared/withCommas"
import { factsOf } from "../cases/caseFacts.ts"
import type { Computer } from "../computer.ts"
import { Workbench } from "../workbench/workbench.ts"

/**
 * The sum in dispute and the next hearing, as the case's page and the calendar have them now. Empty if a case has neither.
 */
export const caseInShort = (computer: Computer, projectId: string): string => {
  const { amountInDisputeCents: cents } = factsOf(projectId)
  const now = new Date().toLocaleString("sv-SE").replace(" ", "T")
  const [hearing] = new Workbench(computer)
    .snapshot()
    .events.filter(
      ({ completedAt, kind, projectId: ofCase, startsAt }) =>
        // A hearing without an hour is still ahead on its own day.
        ofCase === projectId &&
        kind === "hearing" &&
        !completedAt &&
        startsAt >= now.slice(0, startsAt.length)
    )
    .toSorted((a, b) => compareText(a.startsAt, b.startsAt))
  return [
    ...(cents === null ? [] : [`标的 ${withCommas((cents / 100).toFixed(cents % 100 === 0 ? 0 : 2))} 元`]),
    ...(hearing === undefined ? [] : [`下次开庭是 ${hearing.startsAt.replace("T", " ")}（${hearing.title}）`])
  ].join("，")
}
