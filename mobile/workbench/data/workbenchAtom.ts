import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import { type EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { ownTitle } from "../../connection/caseNames"
import { absenceOf, tabEnvironmentsAtom } from "../../connection/computers/tabEnvironments"
import { environmentProjects, sharedCasesAtom } from "../../connection/environmentProjects"
import { serverEnvironment } from "../../connection/environmentServers"
import { takesCommandsAsleepAtom } from "../../mailbox/commands/sleepingComputers"
import { decisionsAtom, isAheadOf } from "../../mailbox/decisions"
import { supportsWorkbench, workbenchOf } from "../../mailbox/records/workbenchAnswers"
import { listedBefore } from "../../mailbox/ticksTakenBack"
import { DATES_AFTER_UPDATE, NOT_EVERYTHING_KNOWN } from "../rules/headings"
import type { WorkbenchReport } from "../rules/reports"
import { collectWorkbenchItems, type WorkbenchItem, type WorkbenchSource } from "../rules/workbenchItems"
import { withDecisions } from "./workbenchSources"

/** The workbench of a computer with all that was decided since its last answer, and whether it takes commands while away. */
const sourceAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get): Omit<WorkbenchSource, "label" | "online"> => {
    const known = get(workbenchOf(environmentId))
    const decisions = get(decisionsAtom(environmentId)).filter((decision) => isAheadOf(decision, known))
    // Dates that were added for a computer are shown even if it has never sent its own dates.
    const isAnyAdded = decisions.some(({ op }) => op.startsWith("workbench.create"))
    const titleOf = (projectId: string) => {
      const ref = { environmentId, projectId: ProjectId.make(projectId) }
      const project = get(environmentProjects.projectAtom(ref))
      return project && ownTitle(project)
    }
    const answer = known.answer ?? (isAnyAdded ? { events: [], tasks: [] } : null)
    const dates = answer && withDecisions(answer, decisions, titleOf, listedBefore)
    // Most answers differ only in their time. If nothing else has changed, the source stays the same object, and no screen is
    // drawn again.
    return reuseUnchanged(Option.getOrNull(get.self()), {
      environmentId,
      offlineWriteSupported: get(takesCommandsAsleepAtom(environmentId)),
      snapshot: dates && { events: dates.events, tasks: dates.tasks },
      toBeMade: decisions.flatMap(({ id, op }) => (op === "workbench.createTask" ? [id] : []))
    })
  }).pipe(Atom.withLabel(`mobile:workbench-source:${environmentId}`))
)

/** All computers that have a workbench, or had one when they were last seen, in the order of the tabs. */
export const workbenchSourcesAtom = Atom.make((get): ReadonlyArray<WorkbenchSource> => {
  const { environments } = get(tabEnvironmentsAtom)
  return environments.flatMap(({ connectionState, environmentId, label }) => {
    const source = get(sourceAtom(environmentId))
    const capabilities = get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities
    if (source.snapshot === null && (capabilities === undefined || !supportsWorkbench(capabilities)))
      return []
    const sharedCases = get(sharedCasesAtom(environmentId))
    return [{ ...source, label, sharedCases, online: connectionState === "connected" }]
  })
}).pipe(Atom.withLabel("mobile:workbench-sources"))

/** How the workbench of each computer stands, except for those that are too old to have one. */
export const workbenchReportsAtom = Atom.make((get): ReadonlyArray<WorkbenchReport> => {
  const { environments } = get(tabEnvironmentsAtom)
  return environments.flatMap((computer) => {
    const { connectionState, environmentId, isComing = false, label } = computer
    const { answer, error, fetchedAt } = get(workbenchOf(environmentId))
    const capabilities = get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities
    if (answer === null && capabilities !== undefined && !supportsWorkbench(capabilities)) return []
    const isConnected = connectionState === "connected"
    const state =
      // A computer is not asked before it has said what it supports.
      isComing || (isConnected && capabilities === undefined)
        ? "coming"
        : !isConnected
          ? "away"
          : error === null
            ? "here"
            : "refused"
    const absence = absenceOf(computer)
    const waiting = get(decisionsAtom(environmentId)).filter(({ isQueued }) => isQueued)
    const waitingTicks = waiting.filter(({ op }) => op.startsWith("workbench.complete")).length
    const waitingCards = waiting.filter(
      ({ op, payload }) =>
        op === "assistant.decide" && payload.decision !== "snooze" && payload.decision !== "dismiss"
    ).length
    return [
      {
        environmentId,
        label: label || "电脑",
        state,
        absence,
        fetchedAt: answer && fetchedAt,
        waitingTicks,
        waitingCards,
        leftOut: answer?.leftOut
      }
    ]
  })
}).pipe(Atom.withLabel("mobile:workbench-reports"))

/** Why the dates and to-dos of a computer's cases are not known. Null once it has told of them. */
export const whyNoDatesAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get): string | null => {
    if (get(workbenchOf(environmentId)).answer !== null) return null
    const capabilities = get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities
    const isTooOld = capabilities !== undefined && !supportsWorkbench(capabilities)
    return isTooOld ? DATES_AFTER_UPDATE : NOT_EVERYTHING_KNOWN
  }).pipe(Atom.withLabel(`mobile:why-no-dates:${environmentId}`))
)

/** Why the dates of some computers are missing. Only if this is null does an empty list mean that there is nothing to do. */
export const whyNotAllDatesAtom = Atom.make((get): string | null => {
  const { environments } = get(tabEnvironmentsAtom)
  if (environments.length === 0) return NOT_EVERYTHING_KNOWN
  const reasons = environments.map(({ environmentId }) => get(whyNoDatesAtom(environmentId)))
  // A card that was approved may bring a hearing, and stands nowhere until its computer has carried it out.
  const mayBeMore = get(workbenchReportsAtom).some(
    ({ leftOut = 0, waitingCards = 0 }) => leftOut > 0 || waitingCards > 0
  )
  return reasons.find((reason) => reason !== null) ?? (mayBeMore ? NOT_EVERYTHING_KNOWN : null)
}).pipe(Atom.withLabel("mobile:why-not-all-dates"))

/**
 * Names the computers that are too old to tell of their dates and to-dos, once others have told of theirs. Blank where there
 * are none. Where no computer has told of any, the page itself says why.
 */
export const olderComputersAtom = Atom.make((get): string =>
  get(workbenchSourcesAtom).some(({ snapshot }) => snapshot !== null)
    ? get(tabEnvironmentsAtom)
        .environments.filter(({ environmentId }) => get(whyNoDatesAtom(environmentId)) === DATES_AFTER_UPDATE)
        .map(({ label }) => label || "电脑")
        .join("、")
    : ""
).pipe(Atom.withLabel("mobile:workbench-older-computers"))

/** The dates and to-dos of all computers, in the order of the days. The same list as before while nothing changes. */
export const workbenchItemsAtom = Atom.family((today: string) =>
  Atom.make((get): ReadonlyArray<WorkbenchItem> => {
    const before = Option.getOrNull(get.self<ReadonlyArray<WorkbenchItem>>())
    return reuseUnchanged(before, collectWorkbenchItems(get(workbenchSourcesAtom), today))
  }).pipe(Atom.withLabel(`mobile:workbench-items:${today}`))
)

/** Whether a computer is connected that is too old to keep dates and to-dos. */
export const hasOldComputerAtom = Atom.make((get) =>
  get(tabEnvironmentsAtom).environments.some(({ connectionState, environmentId }) => {
    const config = get(serverEnvironment.configValueAtom(environmentId))
    return (
      connectionState === "connected" && config != null && !supportsWorkbench(config.environment.capabilities)
    )
  })
).pipe(Atom.withLabel("mobile:workbench-old-computer"))
