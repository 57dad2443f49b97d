import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraCaseAction, VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { type ReactNode, useEffect, useEffectEvent, useMemo, useRef, useState } from "react"
import { Pressable, View } from "react-native"
import { takesCommandsAsleepAtom } from "../../../mailbox/commands/sleepingComputers"
import type { Decision } from "../../../mailbox/decision"
import { decisionsAtom } from "../../../mailbox/decisions"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { NewsGuard } from "../../../theme/presses/NewsGuard"
import { AppText } from "../../../theme/text/AppText"
import { SectionHeading } from "../../../theme/views/SectionHeading"
import { SwipeArea } from "../../../theme/views/swipe/SwipeArea"
import { useWorkbenchToggle } from "../../../workbench/data/useWorkbenchToggle"
import { DateMark } from "../../../workbench/drawnFirst/DateMark"
import { DuePill } from "../../../workbench/drawnFirst/DuePill"
import type { WorkbenchItem } from "../../../workbench/rules/workbenchItems"
import { SwipedTodoRow } from "../../../workbench/views/SwipedTodoRows"
import type { CaseDetail } from "../../data/useCaseDetail"
import {
  addedActions,
  caseActionItem,
  milestoneDueLabel,
  milestoneMoment,
  openActions,
  severalDaysOf,
  taskOriginLabel
} from "../../rules/caseActions"
import { DRAWN_AT_ONCE, ShowMore } from "./ShowMore"

type Of<Kind extends VeskoraCaseAction["kind"]> = Extract<VeskoraCaseAction, { readonly kind: Kind }>

function TaskNote({ origin, priority }: Pick<Of<"task">, "origin" | "priority">) {
  const chips = [
    ...(priority === "high" ? [{ text: "高优先", isRed: true }] : []),
    ...[taskOriginLabel(origin)].flatMap((text) => (text === null ? [] : [{ text, isRed: false }]))
  ]
  return (
    <View className="flex-row gap-1.5">
      {chips.map(({ isRed, text }) => (
        <View
          key={text}
          className={joinClasses("rounded-md px-1.5 py-0.5", isRed ? "bg-danger" : "bg-subtle")}
        >
          <AppText
            className={joinClasses("text-2xs", isRed ? "text-danger-foreground" : "text-foreground-muted")}
          >
            {text}
          </AppText>
        </View>
      ))}
    </View>
  )
}

/** Looks like a to-do of the workbench, with a mark in place of the box to tick. */
function ActionLine({
  end,
  mark,
  note,
  title
}: {
  readonly mark: ReactNode
  readonly title: string
  readonly note: ReactNode
  readonly end: ReactNode
}) {
  return (
    <>
      <View className="-ml-2.5 h-11 w-11 items-center justify-center">{mark}</View>
      <View className="min-h-14 min-w-0 flex-1 flex-row items-center gap-3 border-b border-separator py-2.5">
        <View className="min-w-0 flex-1 gap-0.5">
          <AppText numberOfLines={2} className="text-base">
            {title}
          </AppText>
          {note}
        </View>
        {end}
      </View>
    </>
  )
}

function Milestone({
  action,
  days,
  today
}: {
  readonly action: Of<"milestone">
  readonly days: ReturnType<typeof severalDaysOf>
  readonly today: string
}) {
  const { daysLeft, startsAt, title } = action
  const due = milestoneDueLabel({ daysLeft, startsAt: days?.date ?? startsAt }, today)
  const moment = days?.label ?? milestoneMoment(startsAt, today)
  return (
    <View className="flex-row items-center">
      <ActionLine
        title={title.trim() || "日程"}
        mark={<DateMark isRed={due.isRed} />}
        note={
          moment !== null && (
            <AppText className="text-xs tabular-nums text-foreground-muted">{moment}</AppText>
          )
        }
        end={<DuePill {...due} />}
      />
    </View>
  )
}

function ReadFailures({ files, onPress }: Of<"readFailures"> & { readonly onPress: () => void }) {
  const title = `${files.length} 份材料没读出来`
  const names = files
    .slice(0, 2)
    .map(({ name }) => name.trim())
    .filter(Boolean)
    .join("、")
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={title}
      onPress={onPress}
      className="flex-row items-center active:opacity-60"
    >
      <ActionLine
        title={title}
        mark={
          <SymbolView
            name="exclamationmark.triangle"
            size={20}
            tintColorClassName="accent-danger-foreground"
          />
        }
        note={
          names !== "" && (
            <AppText numberOfLines={1} className="text-sm text-foreground-muted">
              {names}
            </AppText>
          )
        }
        end={<SymbolView name="chevron.right" size={14} tintColorClassName="accent-chevron" />}
      />
    </Pressable>
  )
}

interface CaseActionRowsProps {
  readonly environmentId: EnvironmentId
  readonly overview: VeskoraCaseOverview
  /** Asks for a newer overview. */
  readonly refresh: CaseDetail<unknown>["refresh"]
  /** Decisions that the overview does not show yet. */
  readonly ahead: ReadonlyArray<Decision>
  readonly online: boolean
  readonly today: string
  /** What the workbench knows of the case's dates and to-dos. */
  readonly ofCase: ReadonlyArray<WorkbenchItem>
  readonly onOpenFiles: () => void
}

/**
 * Ticks, and has the overview made anew. What is done leaves the list, as on the workbench: also while its computer
 * sleeps and the overview still has it. Until a tick can no longer be taken back, the rows stay as they are: nothing
 * moves under the finger.
 */
const useTicks = ({ ahead, environmentId, ofCase, overview, refresh, today }: CaseActionRowsProps) => {
  const decisions = useAtomValue(decisionsAtom(environmentId))
  const open = useMemo(
    () =>
      openActions(
        [...addedActions(ahead, overview, ofCase), ...overview.actions.items],
        ahead,
        ofCase,
        today
      ),
    [overview, ahead, ofCase, today]
  )
  const { kept, onToggle, undoId } = useWorkbenchToggle()
  const isKept = kept.size > 0
  const [shown, setShown] = useState(open)
  if (!isKept && shown !== open) setShown(open)
  const askForNews = useEffectEvent(refresh)
  /** The moment at which the computer had carried out what its overview does not show yet. */
  const doneAt = Math.max(0, ...ahead.map((each) => each.doneAt ?? 0))
  const before = useRef(doneAt)
  useEffect(() => {
    if (doneAt > before.current) void askForNews()
    before.current = doneAt
  }, [doneAt])
  // The computer could not tick a to-do that it has not listed yet.
  const isListed = ({ key }: VeskoraCaseAction) => !decisions.some(({ id }) => id === key)
  return { open, shown: isKept ? shown : open, isListed, onToggle, undoId }
}

/** What waits for the lawyer in a case. */
export function CaseActionRows(props: CaseActionRowsProps) {
  const { environmentId, ofCase, onOpenFiles, online, overview, today } = props
  const checkable = useAtomValue(takesCommandsAsleepAtom(environmentId)) || online
  const { isListed, onToggle, open, shown: actions, undoId } = useTicks(props)
  const [most, setMost] = useState(DRAWN_AT_ONCE)
  const drawn = actions.slice(0, most)
  /** How many entries are missing here. The computer sends a part of a long list, and a newer one sends unknown kinds. */
  const unsent = Math.max(0, overview.actions.total - overview.actions.items.length)
  if (actions.length === 0 && unsent === 0) return null

  const rowOf = (action: (typeof actions)[number]) => {
    if (action.kind === "milestone") {
      return <Milestone key={action.key} action={action} days={severalDaysOf(action, ofCase)} today={today} />
    }
    if (action.kind === "readFailures") {
      return <ReadFailures {...action} key={action.key} onPress={onOpenFiles} />
    }
    const completed = !open.some(({ key }) => key === action.key)
    const item = caseActionItem(action, {
      environmentId,
      online,
      checkable: checkable && isListed(action),
      completed,
      today,
      ofCase
    })
    return (
      <SwipedTodoRow
        key={action.key}
        item={item}
        today={today}
        canUndo={item.id === undoId}
        onToggle={onToggle}
        onOpen={() => undefined}
        {...(action.kind === "task" && {
          note: <TaskNote origin={action.origin} priority={action.priority} />
        })}
      />
    )
  }
  return (
    <View>
      <NewsGuard news={drawn.map(({ key }) => key).join()} />
      <SectionHeading
        className="mt-7"
        title="要你处理"
        count={open.length + unsent}
        note={unsent > 0 ? `${open.length > 0 ? "另有 " : ""}${unsent} 件在电脑上看` : null}
      />
      <SwipeArea>{drawn.map(rowOf)}</SwipeArea>
      <ShowMore hidden={actions.length - drawn.length} onPress={() => setMost(most + DRAWN_AT_ONCE)} />
    </View>
  )
}
