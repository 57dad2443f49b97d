import { agentSpawnKey, beginAgentSpawn, mergeAgentSpawnEntries } from "./agentSpawn"
import { once } from "./sameAsBefore"
import { normalizeCompactToolLabel } from "./stepLabels"
import type { WorkLogEntry } from "./workLogEntry"
import { TASK_KINDS } from "./workLogEntryFrom"

const isToolReport = ({ sourceActivityKind: kind }: WorkLogEntry) =>
  kind === "tool.updated" || kind === "tool.completed"

const compactLabel = ({ label, toolTitle }: WorkLogEntry) => normalizeCompactToolLabel(toolTitle ?? label)

/** Names one call of a tool; reports of the same call are one step. */
const callKey = (entry: WorkLogEntry): string | null =>
  isToolReport(entry) && entry.toolCallId !== undefined
    ? `tool:${entry.turnId ?? "no-turn"}:${entry.toolCallId}`
    : null

/** A key for reports that do not name their call. Those that read alike are one step. */
const likenessKey = (entry: WorkLogEntry): string | null => {
  const key = [entry.itemType ?? "", compactLabel(entry), entry.detail?.trim() ?? ""]
  return key.every((part) => part === "") ? null : key.join("\u001f")
}

const shouldCollapseToolLifecycleEntries = (earlier: WorkLogEntry, later: WorkLogEntry): boolean => {
  if (!isToolReport(earlier) || !isToolReport(later) || earlier.turnId !== later.turnId) return false
  if (earlier.sourceActivityKind === "tool.completed") return false
  const key = callKey(earlier) ?? likenessKey(earlier)
  if (key !== null && key === (callKey(later) ?? likenessKey(later))) return true
  return (
    earlier.toolCallId !== undefined &&
    later.toolCallId === undefined &&
    earlier.itemType === later.itemType &&
    compactLabel(earlier) === compactLabel(later)
  )
}

/**
 * What the later report says counts; what it does not say stays. The step is one of the turn that began it: work in the
 * background may end in a later one, or between two.
 */
const mergeDerivedWorkLogEntries = (earlier: WorkLogEntry, later: WorkLogEntry): WorkLogEntry => {
  const changedFiles = [...new Set([...(earlier.changedFiles ?? []), ...(later.changedFiles ?? [])])]
  return {
    ...earlier,
    ...later,
    id: earlier.id,
    createdAt: earlier.createdAt,
    turnId: earlier.turnId ?? later.turnId,
    ...(changedFiles.length > 0 && { changedFiles })
  }
}

type Merge = (earlier: WorkLogEntry, later: WorkLogEntry) => WorkLogEntry

/** The same two entries give the same one again: a step that did not go on is the same object as before. */
const mergeOnce = (merge: Merge): Merge => {
  const made = new WeakMap<WorkLogEntry, { readonly earlier: WorkLogEntry; readonly merged: WorkLogEntry }>()
  return (earlier, later) => {
    const known = made.get(later)
    if (known?.earlier === earlier) return known.merged
    const merged = merge(earlier, later)
    made.set(later, { earlier, merged })
    return merged
  }
}

const mergeReports = mergeOnce(mergeDerivedWorkLogEntries)
const mergeAgents = mergeOnce(mergeAgentSpawnEntries)

const beginOnce = once(beginAgentSpawn)

/** All reports of a step as one entry, where the first of them stood. */
export const collapseDerivedWorkLogEntries = (
  entries: ReadonlyArray<WorkLogEntry>
): ReadonlyArray<WorkLogEntry> => {
  const steps: Array<WorkLogEntry> = []
  /** The places of steps that may still get more reports. */
  const calls = new Map<string, number>()
  const tasks = new Map<string, number>()
  const spawns = new Map<string, number>()
  const spawnOfTask = new Map<string, string>()
  const spawningCalls = new Set(entries.map(({ agentSpawnToolCallId }) => agentSpawnToolCallId))

  const addReport = (entry: WorkLogEntry) => {
    const key = callKey(entry)
    const place = key === null ? undefined : calls.get(key)
    if (place !== undefined && shouldCollapseToolLifecycleEntries(steps[place]!, entry)) {
      steps[place] = mergeReports(steps[place]!, entry)
      return
    }
    const last = steps.at(-1)
    if (last !== undefined && shouldCollapseToolLifecycleEntries(last, entry)) {
      const merged = mergeReports(last, entry)
      const mergedKey = callKey(merged)
      steps[steps.length - 1] = merged
      if (mergedKey !== null) calls.set(mergedKey, steps.length - 1)
      return
    }
    steps.push(entry)
    if (key !== null) calls.set(key, steps.length - 1)
  }

  const addTask = (entry: WorkLogEntry, taskId: string) => {
    const place = tasks.get(taskId)
    if (place === undefined) tasks.set(taskId, steps.push(entry) - 1)
    else steps[place] = mergeReports(steps[place]!, entry)
  }

  const addAgent = (entry: WorkLogEntry, taskId: string) => {
    const key = spawnOfTask.get(taskId) ?? agentSpawnKey(entry)
    spawnOfTask.set(taskId, key)
    const place = spawns.get(key)
    if (place === undefined) spawns.set(key, steps.push(beginOnce(entry)) - 1)
    else steps[place] = mergeAgents(steps[place]!, entry)
  }

  for (const entry of entries) {
    const { isBackgroundTask, sourceActivityKind, taskId, toolCallId } = entry
    if (taskId === undefined || !TASK_KINDS.has(sourceActivityKind)) {
      // The call that sent out agents is shown as their dispatch.
      if (taskId !== undefined || toolCallId === undefined || !spawningCalls.has(toolCallId)) addReport(entry)
    } else if (isBackgroundTask === true) addTask(entry, taskId)
    else addAgent(entry, taskId)
  }
  return steps
}
