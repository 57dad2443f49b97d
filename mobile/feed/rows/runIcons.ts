import type { SymbolName } from "../../theme/icons/symbolIcons"
import type { ThreadFeedActivity } from "../entries/feedActivity"
import { resolveWorkEntryToolPresentation } from "../worklog/productTools"
import { veskoraRowSymbol } from "./productSymbols"
import { isProductToolStep, isRequestStep } from "./runSummary"
import type { WorkToggleRow } from "./threadFeedRow"
import { toolGroupAction } from "./toolGroups"

type Steps = ReadonlyArray<ThreadFeedActivity>

const productSymbol = (steps: Steps, focus: ThreadFeedActivity, isLive: boolean): SymbolName | null => {
  if (isLive || steps.length === 1) return veskoraRowSymbol(focus)
  if (steps.some((step) => step.workEntry.veskora === undefined && !isRequestStep(step))) return null
  const tools = steps.filter(isProductToolStep)
  if (tools.length === 0) return veskoraRowSymbol(steps.at(-1)!)
  const symbols = new Set(tools.map(veskoraRowSymbol))
  return symbols.size === 1 ? [...symbols][0]! : "list.bullet"
}

const presentationIcon = (steps: Steps, { toolLike, workEntry }: ThreadFeedActivity, isLive: boolean) => {
  if (isLive) return resolveWorkEntryToolPresentation(workEntry)?.icon
  return steps.length === 1 && toolLike && toolGroupAction(workEntry) !== "edit"
    ? resolveWorkEntryToolPresentation(workEntry, "completed")?.icon
    : undefined
}

type RunIcons = Pick<WorkToggleRow, "toolIcon" | "toolSurface" | "summaryToolIcon" | "veskoraSymbol">

/** The focus is the step that runs now, or the last one. */
export const runIcons = (steps: Steps, focus: ThreadFeedActivity, isLive: boolean): RunIcons => {
  const entries = steps.map(({ workEntry }) => workEntry)
  const source = entries.find(({ toolSource }) => toolSource !== undefined)
  const ofSource = entries.find(
    ({ toolIcon, toolSource }) => toolIcon !== undefined && toolSource?.key === source?.toolSource?.key
  )
  const toolIcon =
    source === undefined
      ? (focus.workEntry.toolIcon ?? entries.findLast((entry) => entry.toolIcon !== undefined)?.toolIcon)
      : (ofSource?.toolIcon ?? source.toolSource?.icon)
  const toolSurface =
    source?.toolSurface ??
    focus.workEntry.toolSurface ??
    entries.findLast((entry) => entry.toolSurface !== undefined)?.toolSurface
  const summaryToolIcon = presentationIcon(steps, focus, isLive)
  const veskoraSymbol = productSymbol(steps, focus, isLive)
  return {
    ...(toolIcon && { toolIcon }),
    ...(toolSurface && { toolSurface }),
    ...(summaryToolIcon && { summaryToolIcon }),
    ...(veskoraSymbol !== null && { veskoraSymbol })
  }
}
