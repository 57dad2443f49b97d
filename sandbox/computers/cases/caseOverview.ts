import type { VeskoraCaseAction, VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import type {
  VeskoraWorkbenchEvent,
  VeskoraWorkbenchSnapshot,
  VeskoraWorkbenchTask
} from "@quarnix/contracts/product/workbenchMethods"
import { compareText } from "@quarnix/shared/compareText"
import { DAY_MS, datedFrom, type PracticeCase, type SentOverview } from "../practice/practiceCase.ts"
import { contactsAt, factsOf } from "./caseFacts.ts"
import { partiesOf, stageOf, stagesOf } from "./caseRegister.ts"

const daysBetween = (from: string, to: string) =>
  Math.round((Date.parse(to.slice(0, 10)) - Date.parse(from.slice(0, 10))) / DAY_MS)

/** The day by which an action is sorted. An action without one comes last. */
const dayOf = (action: VeskoraCaseAction) =>
  ("startsAt" in action ? action.startsAt : "dueOn" in action ? action.dueOn : null)?.slice(0, 10) ?? "9"

const isOpen = ({ completedAt }: VeskoraWorkbenchEvent) => !completedAt

const eventAction = (
  { eventId, key, startsAt, title }: VeskoraWorkbenchEvent,
  today: string
): VeskoraCaseAction => ({
  kind: "event",
  key: `event:${key}`,
  eventId,
  title,
  startsAt,
  overdueDays: Math.max(0, daysBetween(startsAt, today))
})

const taskAction = (
  { dueOn = null, status, taskId, title }: VeskoraWorkbenchTask,
  today: string
): VeskoraCaseAction => ({
  kind: "task",
  key: `task:${taskId}`,
  taskId,
  code: null,
  title,
  dueOn,
  overdueDays: dueOn === null ? null : Math.max(0, daysBetween(dueOn, today)),
  priority: dueOn !== null && dueOn < today ? "high" : "normal",
  origin: "agent",
  status,
  issue: null
})

interface KnownCase {
  readonly practice: PracticeCase
  readonly project: { readonly id: string; readonly title: string; readonly createdAt: string }
  readonly workbench: Pick<VeskoraWorkbenchSnapshot, "events" | "tasks">
  readonly counts: VeskoraCaseOverview["counts"]
}

/** One page on a case, as its computer puts it together from all that it knows. */
export const caseOverview = (
  { counts, practice, project, workbench }: KnownCase,
  today: string
): SentOverview => {
  const isOfCase = ({ projectId }: { readonly projectId?: string | null | undefined }) =>
    projectId === project.id
  const events = workbench.events.filter(isOfCase).toSorted((a, b) => compareText(a.startsAt, b.startsAt))
  const ahead = events.filter((event) => isOpen(event) && event.startsAt.slice(0, 10) >= today)
  const next = ahead.find(({ kind }) => kind === "hearing")
  const daysLeft = next === undefined ? 0 : daysBetween(today, next.startsAt)
  const stage = stageOf(practice)
  const { caseNumber, ...facts } = factsOf(practice.key)
  const dated = datedFrom(Date.parse(project.createdAt) + practice.openedDaysAgo * DAY_MS)
  const isFiled = !["诉前准备", "审查起诉"].includes(practice.stage)
  const suggestions = practice.files["起诉状.md"] === undefined ? [] : ["起诉状里的利息起算日与借条不一致"]
  const items = [
    ...events.filter((event) => isOpen(event) && event !== next).map((event) => eventAction(event, today)),
    ...workbench.tasks
      .filter((task) => isOfCase(task) && task.status !== "done")
      .map((task) => taskAction(task, today)),
    ...(next === undefined
      ? []
      : [
          {
            kind: "milestone" as const,
            key: `milestone:${next.key}`,
            title: next.title,
            startsAt: next.startsAt,
            daysLeft
          }
        ])
  ].toSorted((a, b) => dayOf(a).localeCompare(dayOf(b)))
  const overview: SentOverview = {
    today,
    projectId: project.id,
    title: project.title,
    archived: false,
    matterType: practice.cause.startsWith("非诉") ? "non_litigation" : "litigation",
    causeOfAction: practice.cause,
    parties: partiesOf(practice),
    court: practice.court === "无" ? null : practice.court,
    ...facts,
    caseNumber: caseNumber && dated(caseNumber).replace(/年\d+月\d+日/, ""),
    createdAt: project.createdAt,
    stage: {
      steps: stagesOf(practice).map((label, index) => ({
        stage: label,
        label,
        state: index < stage.index ? "done" : index === stage.index ? "current" : "upcoming"
      })),
      enteredAt: null,
      daysInStage: null
    },
    milestone: next ? { title: next.title, startsAt: next.startsAt, daysLeft, kind: next.kind } : null,
    actions: { total: items.length, items },
    doing: [],
    timeline: [
      { at: project.createdAt, label: "收案", kind: "created", completedAt: project.createdAt },
      ...events
        .filter((event) => !ahead.includes(event))
        .map(({ completedAt = null, startsAt, title }) => ({
          at: startsAt,
          label: title,
          kind: "event",
          completedAt
        })),
      { at: today, label: "今天", kind: "now", completedAt: null },
      ...ahead.map(({ startsAt, title }) => ({
        at: startsAt,
        label: title,
        kind: "event",
        completedAt: null
      }))
    ],
    suggestions: { count: suggestions.length, preview: suggestions },
    courtContacts: isFiled ? contactsAt(practice.court) : [],
    counts
  }
  return practice.overview?.(overview) ?? overview
}
