import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { recordIn } from "@quarnix/client-runtime/state/places"
import { scopeThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { isStillDue, subjectOf, type ThreadChange } from "@quarnix/client-runtime/state/threads/threadChanges"
import type { CommandId, EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { environmentShell } from "../../connection/environmentShells"
import { threadEnvironment } from "../../connection/environmentThreads"
import { runOrThrow } from "../../connection/runOrThrow"
import { threadChangesAtom } from "../../connection/threadChanges"
import { pendingThreadCreationAtom } from "../../outbox/delivery/pendingThreadCreation"
import { shouldRetryThreadOutboxDelivery, threadOutboxRetryDelayMs } from "../../outbox/queue/deliveryRules"
import { showAlert } from "../../platform/screen/alerts"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { refreshArchivedThreadsForEnvironment } from "../actions/threadListActions"
import { titleWithCase } from "../titleWithCase"
import { updateThreadChanges } from "./changeThreads"

/** What the changes are called in messages to the user. */
const NAMES: Readonly<Record<ThreadChange["does"], string>> = {
  archive: "归档",
  unarchive: "取消归档",
  delete: "删除",
  settle: "收起",
  unsettle: "取消收起",
  snooze: "暂停",
  unsnooze: "唤醒",
  pin: "置顶",
  unpin: "取消置顶",
  reorderPin: "移动",
  reorderActive: "移动",
  updateMetadata: "重命名"
}

const CHANGES_ARCHIVE: ReadonlySet<ThreadChange["does"]> = new Set(["archive", "unarchive", "delete"])

/** Older changes are not made without asking the user: they were meant for another day. */
const LONGEST_WAIT_MS = 86_400_000

/** The question names no more changes than this: one move can give many conversations another place. */
const MOST_NAMED = 5

/** If a computer accepts a change and does not report it within this time, the row shows again what the computer says. */
const LONGEST_UNREPORTED_MS = 10_000

/** A change this recent is sent even if the computer's list can't be read: hardly anybody has decided otherwise since. */
const JUST_PRESSED_MS = 60_000

const listOf = ({ environmentId, threadId }: ThreadChange) => {
  const { snapshot, ...list } = appAtomRegistry.get(environmentShell.stateValueAtom(environmentId))
  return { ...list, thread: recordIn(snapshot?.threads ?? [], threadId) }
}

const titleOf = (change: ThreadChange): string => {
  const { thread } = listOf(change)
  return thread ? titleWithCase(scopeThreadShell(change.environmentId, thread)) : "已归档的会话"
}

/** Changes with whatever may let a waiting change go out, or show that it has arrived. */
const outlookAtom = Atom.make((get) => {
  const changes = get(threadChangesAtom)
  const computers = new Set(changes.map(({ environmentId }) => environmentId))
  return [changes, ...[...computers].map((id) => get(environmentShell.stateValueAtom(id)))]
}).pipe(Atom.withLabel("mobile:thread-changes:outlook"))

const remove = ({ commandId, environmentId }: ThreadChange) =>
  updateThreadChanges(environmentId, (changes) => changes.filter((each) => each.commandId !== commandId))

/**
 * Sends the user's changes to the computers until the returned function is called. Changes to the same conversation go out one
 * after the other, and so do those that one press made on the same computer.
 */
export const sendThreadChanges = (): (() => void) => {
  /** Changes that are on their way, and those that a computer has taken and does not show yet. */
  const progress = new Map<CommandId, "sending" | "taken">()
  const failures = new Map<CommandId, { readonly count: number; readonly notBefore: number }>()
  const timers = new Set<ReturnType<typeof setTimeout>>()
  let isAsking = false
  let isLooking = false
  let isStopped = false

  const after = (delay: number, work: () => void) => {
    const timer = setTimeout(() => {
      timers.delete(timer)
      work()
    }, delay)
    timers.add(timer)
  }

  const send = async (change: ThreadChange) => {
    const { commandId, does, environmentId, orderKey, press, snoozedUntil, threadId, title } = change
    const input = {
      threadId,
      commandId,
      ...(orderKey !== undefined && { orderKey }),
      ...(snoozedUntil !== undefined && { snoozedUntil }),
      ...(title !== undefined && { title }),
      ...((does === "unsettle" || does === "unsnooze") && { reason: "user" })
    }
    progress.set(commandId, "sending")
    try {
      await runOrThrow(threadEnvironment[does], { environmentId, input: input as never })
      progress.set(commandId, "taken")
      if (CHANGES_ARCHIVE.has(does)) refreshArchivedThreadsForEnvironment(environmentId)
      after(LONGEST_UNREPORTED_MS, () => remove(change))
    } catch (error) {
      progress.delete(commandId)
      if (shouldRetryThreadOutboxDelivery(error)) {
        const count = (failures.get(commandId)?.count ?? 0) + 1
        const delay = threadOutboxRetryDelayMs(count)
        failures.set(commandId, { count, notBefore: Date.now() + delay })
        return after(delay, look)
      }
      for (const each of appAtomRegistry.get(threadChangesAtom)) if (each.press === press) remove(each)
      // If the press was long ago, the user no longer knows which conversation is meant.
      const isLate = Date.now() - Date.parse(change.pressedAt) > JUST_PRESSED_MS
      const which = isLate ? `“${titleOf(change)}”：` : ""
      const what = title === undefined ? which : `没有改成“${title}”。`
      const reason = userFacingErrorText(error, `会话无法${NAMES[does]}。`)
      showAlert(`无法${NAMES[does]}会话`, what + reason)
    }
    look()
  }

  const ask = (old: ReadonlyArray<ThreadChange>) => {
    if (isAsking) return
    isAsking = true
    const ids = new Set(old.map(({ commandId }) => commandId))
    const answer = (next: (change: ThreadChange) => ReadonlyArray<ThreadChange>) => () => {
      isAsking = false
      updateThreadChanges(old[0]!.environmentId, (changes) =>
        changes.flatMap((each) => (ids.has(each.commandId) ? next(each) : [each]))
      )
    }
    const names = old.map((each) => {
      const what = `${NAMES[each.does]}“${titleOf(each)}”`
      return each.title === undefined ? what : `${what}为“${each.title}”`
    })
    const rest = names.length > MOST_NAMED ? `\n等 ${names.length} 项` : ""
    const pressedAt = new Date().toISOString()
    showAlert("电脑一直不在线，这些操作还要办吗？", names.slice(0, MOST_NAMED).join("\n") + rest, [
      { text: "不用了", style: "cancel", onPress: answer(() => []) },
      { text: "照办", onPress: answer((change) => [{ ...change, pressedAt }]) }
    ])
  }

  const lookNow = () => {
    const changes = appAtomRegistry.get(threadChangesAtom)
    const now = Date.now()
    const isOld = ({ pressedAt }: ThreadChange) => now - Date.parse(pressedAt) > LONGEST_WAIT_MS
    const isOver = ({ snoozedUntil }: ThreadChange) =>
      snoozedUntil !== undefined && Date.parse(snoozedUntil) <= now
    let askedOf: EnvironmentId | null = null
    let hasSettledAny = false
    const settle = (change: ThreadChange) => {
      hasSettledAny = true
      remove(change)
    }
    for (const [place, change] of changes.entries()) {
      const { before, commandId, does, environmentId, press, pressedAt, threadId, title } = change
      const { error, isConnected, status, thread } = listOf(change)
      const isTold = status === "live"
      const step = progress.get(commandId)
      if (step === "sending") continue
      if (step === "taken") {
        if (isTold && subjectOf(does, thread) !== before) settle(change)
        continue
      }
      const waits = changes
        .slice(0, place)
        .some(
          (earlier) =>
            earlier.environmentId === environmentId &&
            (earlier.threadId === threadId ||
              (earlier.press === press && progress.get(earlier.commandId) !== "taken"))
        )
      const isUnmade = thread === undefined && appAtomRegistry.get(pendingThreadCreationAtom(change)) !== null
      if (waits || isUnmade || !isConnected) continue
      if (isTold && !isStillDue(change, thread, now)) {
        settle(change)
        if (title !== undefined && thread?.title !== title)
          showAlert("会话在别处改了名", `现在叫“${thread?.title}”，没有改成“${title}”。`)
        continue
      }
      if (!isTold && (error === null || now - Date.parse(pressedAt) > JUST_PRESSED_MS)) continue
      if (isOld(change)) askedOf ??= environmentId
      else if ((failures.get(commandId)?.notBefore ?? 0) <= now) void send(change)
    }
    // If a change was removed, one that waited for it may be removed in the next pass. Only then is the user asked.
    if (askedOf !== null && !hasSettledAny) {
      ask(changes.filter((each) => each.environmentId === askedOf && isOld(each) && !isOver(each)))
    }
  }

  /** Looks again in a moment, and not at once: `lookNow` itself changes the cells that call this. */
  function look(): void {
    if (isLooking || isStopped) return
    isLooking = true
    queueMicrotask(() => {
      isLooking = false
      if (!isStopped) lookNow()
    })
  }

  const unsubscribe = appAtomRegistry.subscribe(outlookAtom, look, { immediate: true })
  return () => {
    isStopped = true
    unsubscribe()
    for (const timer of timers) clearTimeout(timer)
  }
}
