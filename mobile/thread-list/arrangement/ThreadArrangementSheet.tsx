import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { type ComponentRef, useEffect, useEffectEvent, useRef, useState } from "react"
import { type AccessibilityActionInfo, Pressable, ScrollView, useWindowDimensions, View } from "react-native"
import Animated, { useAnimatedStyle, useSharedValue } from "react-native-reanimated"
import { useProjects } from "../../connection/environmentProjects"
import { useServerConfigs } from "../../connection/environmentServers"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useAppearancePreferences } from "../../theme/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../theme/fontScale"
import { SymbolView } from "../../theme/icons/SymbolView"
import { ModalWindow } from "../../theme/overlays/ModalWindow"
import { AppText } from "../../theme/text/AppText"
import { useAlarm } from "../../theme/useAlarm"
import { useNow } from "../../theme/useNow"
import { ControlPill } from "../../theme/views/ControlPill"
import { moveThread } from "../actions/moveThread"
import { capableComputersAtom } from "../actions/threadCapabilities"
import { pendingThreadOrderAtom, shelfRulesAtom, threadDropBusyAtom } from "../order/pendingThreadOrder"
import { createThreadMovePlanner, threadDragAction, type ThreadSection } from "../order/threadMoves"
import { useProjectTitle } from "../projects/useProjectTitle"
import { buildThreadListV2Sections } from "../sections/threadSections"
import {
  type ArrangementRow,
  arrangementVersion,
  type DropTarget,
  dropTargetAt,
  gapPosition,
  layArrangement,
  scrollSpeed,
  SECTION_LABELS,
  threadDragGapOffset
} from "./arrangementRows"
import { DragHandle } from "./DragHandle"

/** At full speed, in units a millisecond. */
const SCROLL_SPEED = 0.5
const LONGEST_FRAME_MS = 32

/** Rows so far beyond the edges are drawn too. */
const AHEAD = 400

interface Drag {
  readonly row: ArrangementRow & { readonly thread: ScopedThreadShell }
  /** Of the rows when it began. */
  readonly version: string
  readonly target: DropTarget | null
}

const sameTarget = (a: DropTarget | null, b: DropTarget | null) =>
  a?.section === b?.section && a?.targetId === b?.targetId && a?.placement === b?.placement

/** The sections as the computers and the user's last move have them, and what may go where. */
const useArrangement = (expanded: ReadonlySet<ThreadSection>) => {
  const minute = useNow()
  const [wokenAt, setWokenAt] = useState(0)
  const now = new Date(Math.max(minute, wokenAt)).toISOString()
  const allThreads = useThreadShells()
  const rules = useAtomValue(shelfRulesAtom)
  const pendingOrder = useAtomValue(pendingThreadOrderAtom)
  const { fontScale } = useWindowDimensions()
  const { baseFontSize } = useAppearancePreferences().appearance
  const ofPins = useAtomValue(capableComputersAtom("threadPinReorder"))
  const ofActive = useAtomValue(capableComputersAtom("threadActiveReorder"))
  const shown = allThreads.filter(({ archivedAt }) => archivedAt === null)
  const sections = buildThreadListV2Sections(shown, { ...rules, now, pendingOrder })
  useAlarm(sections.snoozed[0]?.snoozedUntil ?? null, () => setWokenAt(Date.now()))
  return {
    sections,
    rows: layArrangement(sections, expanded, (fontScale * baseFontSize) / DEFAULT_BASE_FONT_SIZE),
    canReorder: ({ environmentId }: ScopedThreadShell) =>
      ofPins.has(environmentId) || ofActive.has(environmentId),
    planners: {
      pinned: createThreadMovePlanner({
        allThreads,
        ordered: sections.pinned,
        section: "pinned",
        reorderableEnvironmentIds: ofPins
      }),
      active: createThreadMovePlanner({
        allThreads,
        ordered: sections.active,
        section: "active",
        reorderableEnvironmentIds: ofActive
      })
    }
  }
}

function SectionHeader({
  count,
  isExpanded,
  onToggle,
  section
}: {
  readonly section: ThreadSection
  readonly count: number
  /** Null for a section that is always open. */
  readonly isExpanded: boolean | null
  readonly onToggle: () => void
}) {
  const label = `${SECTION_LABELS[section]}（${count}）`
  const text = (
    <AppText
      accessibilityRole={isExpanded === null ? "header" : undefined}
      numberOfLines={1}
      className="font-orvel-semibold text-sm text-foreground-muted"
    >
      {label}
    </AppText>
  )
  if (isExpanded === null) return <View className="flex-1 justify-end px-4 pb-2">{text}</View>
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-expanded={isExpanded}
      onPress={onToggle}
      className="flex-1 flex-row items-end gap-2 px-4 pb-2 active:opacity-60"
    >
      {text}
      <SymbolView
        name={isExpanded ? "chevron.up" : "chevron.down"}
        size={13}
        tintColorClassName="accent-icon-muted"
      />
    </Pressable>
  )
}

/** Every conversation of every computer, to be dragged into its place. Each drop is saved at once. */
export default function ThreadArrangementSheet({ onClose }: { readonly onClose: () => void }) {
  const { bottom, left, right, top } = useSafeAreaInsets()
  const configs = useServerConfigs()
  const isBusy = useAtomValue(threadDropBusyAtom)
  const isPending = useAtomValue(pendingThreadOrderAtom) !== null
  const [expanded, setExpanded] = useState<ReadonlySet<ThreadSection>>(new Set())
  const { canReorder, planners, rows, sections } = useArrangement(expanded)
  const version = arrangementVersion(rows)
  // Many conversations have the same title, such as the one that each case has with its assistant.
  const caseOf = useProjectTitle(useProjects())

  const list = useRef<ComponentRef<typeof ScrollView>>(null)
  const [height, setHeight] = useState(0)
  const [scrolled, setScrolled] = useState(0)
  const [drag, setDrag] = useState<Drag | null>(null)
  const [travel, setTravel] = useState(0)
  const [startY, setStartY] = useState(0)
  const cardTop = useSharedValue(0)
  const card = useAnimatedStyle(() => ({ transform: [{ translateY: cardTop.value }] }))

  // Whatever the computers change in the order ends the drag: the finger is no longer over what it was over.
  const shown = drag?.version === version ? drag : null
  const contentHeight = (rows.at(-1)?.offset ?? 0) + (rows.at(-1)?.height ?? 0)

  const supports = (
    { environmentId }: ScopedThreadShell,
    capability: "threadPinning" | "threadSettlement" | "threadSnooze"
  ) => configs.get(environmentId)?.environment.capabilities[capability] === true

  const follow = (row: Drag["row"], from: number, way: number, offset: number) => {
    const y = from + way
    cardTop.set(Math.min(Math.max(y - row.height / 2, 0), Math.max(height - row.height, 0)))
    const target =
      y < 0 || y > height
        ? null
        : dropTargetAt({
            rows,
            position: Math.max(y + offset, 0),
            id: row.key,
            source: row.section,
            canSettle: supports(row.thread, "threadSettlement"),
            planners
          })
    setDrag((last) =>
      last?.row === row && sameTarget(last.target, target) ? last : { row, version, target }
    )
  }
  const begin = (row: Drag["row"]) => {
    const from = row.offset + row.height / 2 - scrolled
    setStartY(from)
    setTravel(0)
    follow(row, from, 0, scrolled)
  }
  const end = async (isDropped: boolean) => {
    // The row stays where it was let go of until its computer has answered.
    if (isDropped && shown?.target) await moveThread(shown.row.thread, shown.target)
    setDrag(null)
  }

  const scrollOn = useEffectEvent((elapsed: number) => {
    if (shown === null || isBusy) return
    const speed = scrollSpeed(startY + travel, height) * SCROLL_SPEED
    const next = Math.min(Math.max(scrolled + speed * elapsed, 0), Math.max(contentHeight - height, 0))
    if (next === scrolled) return
    list.current?.scrollTo({ y: next, animated: false })
    setScrolled(next)
    follow(shown.row, startY, travel, next)
  })
  const isDragging = shown !== null
  useEffect(() => {
    if (!isDragging) return
    let last = performance.now()
    let frame = requestAnimationFrame(function next(now) {
      scrollOn(Math.min(now - last, LONGEST_FRAME_MS))
      last = now
      frame = requestAnimationFrame(next)
    })
    return () => cancelAnimationFrame(frame)
  }, [isDragging])

  /** The moves of a drag, as a screen reader offers them. */
  const actionsOf = ({ key, section, thread }: Drag["row"]): ReadonlyArray<AccessibilityActionInfo> => {
    const toSection = (["pinned", "active", "settled"] as const).flatMap(
      (target): ReadonlyArray<AccessibilityActionInfo> => {
        const label = threadDragAction(section, target)
        if (target === section || label === null) return []
        if (target === "settled") return supports(thread, "threadSettlement") ? [{ name: target, label }] : []
        const needsPinning = target === "pinned" || Boolean(thread.pinnedAt)
        const canLeave =
          (!needsPinning || supports(thread, "threadPinning")) &&
          (section !== "settled" || supports(thread, "threadSettlement")) &&
          (section !== "snoozed" || supports(thread, "threadSnooze"))
        const isAllowed =
          canLeave && planners[target](key, { section: target, targetId: null, placement: "before" }) !== null
        return isAllowed ? [{ name: target, label }] : []
      }
    )
    if (section !== "pinned" && section !== "active") return toSection
    return [
      ...toSection,
      ...(planners[section](key, "up") ? [{ name: "decrement", label: "上移" }] : []),
      ...(planners[section](key, "down") ? [{ name: "increment", label: "下移" }] : [])
    ]
  }
  const act = (thread: ScopedThreadShell, name: string) => {
    if (name === "decrement") void moveThread(thread, "up")
    else if (name === "increment") void moveThread(thread, "down")
    else if (name === "pinned" || name === "active" || name === "settled") {
      void moveThread(thread, { section: name, targetId: null, placement: "before" })
    }
  }

  const gap = shown && gapPosition(rows, shown.row, shown.target)
  const visible = rows.filter(
    (row) =>
      row === shown?.row ||
      row.key === shown?.row.key ||
      (row.offset + row.height > scrolled - AHEAD && row.offset < scrolled + height + AHEAD)
  )
  return (
    <ModalWindow onBack={onClose} className="bg-screen">
      <View
        accessibilityViewIsModal
        className="z-10 w-full max-w-[640px] flex-1 self-center bg-screen"
        style={{ paddingTop: top + 8, paddingBottom: bottom, paddingLeft: left, paddingRight: right }}
      >
        <View className="min-h-12 flex-row items-center gap-3 px-4">
          <AppText accessibilityRole="header" className="flex-1 font-orvel-bold text-xl">
            整理会话
          </AppText>
          <ControlPill variant="primary" label="完成" onPress={onClose} />
        </View>
        <AppText className="px-4 py-2 text-sm text-foreground-muted">
          拖动可调整顺序、置顶或收起会话，松手后自动保存。
        </AppText>
        <View
          className="min-h-0 flex-1 overflow-hidden"
          onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        >
          <ScrollView
            ref={list}
            scrollEnabled={!isDragging}
            scrollEventThrottle={16}
            onScroll={({ nativeEvent }) => setScrolled(nativeEvent.contentOffset.y)}
          >
            <View style={{ height: contentHeight }}>
              {visible.map((row) => {
                const { key, offset, section, thread } = row
                const shift =
                  shown && gap !== null
                    ? threadDragGapOffset(offset, shown.row.offset, shown.row.height, gap)
                    : 0
                return (
                  <Animated.View
                    key={key}
                    className="absolute inset-x-0"
                    style={{
                      top: offset,
                      height: row.height,
                      opacity: shown?.row.key === key ? 0 : 1,
                      transform: [{ translateY: shift }],
                      transitionProperty: "transform",
                      transitionDuration: isDragging ? 160 : 0
                    }}
                  >
                    {thread === null ? (
                      <SectionHeader
                        section={section}
                        count={sections[section].length}
                        isExpanded={
                          section === "snoozed" || section === "settled" ? expanded.has(section) : null
                        }
                        onToggle={() =>
                          setExpanded((open) => {
                            const next = new Set(open)
                            if (!next.delete(section)) next.add(section)
                            return next
                          })
                        }
                      />
                    ) : (
                      <View className="flex-1 flex-row items-center pl-4 pr-1">
                        <AppText numberOfLines={2} className="min-w-0 flex-1 text-base leading-snug">
                          {thread.title}
                          <AppText className="text-sm text-foreground-muted">{` ${caseOf(thread)}`}</AppText>
                        </AppText>
                        <DragHandle
                          title={thread.title}
                          place={sections[section].indexOf(thread) + 1}
                          caseTitle={caseOf(thread)}
                          disabled={isBusy || isPending || !canReorder(thread)}
                          actions={actionsOf({ ...row, thread })}
                          onAction={(name) => act(thread, name)}
                          onDragStart={() => begin({ ...row, thread })}
                          onDrag={(way) => {
                            if (shown === null) return
                            setTravel(way)
                            follow(shown.row, startY, way, scrolled)
                          }}
                          onDragEnd={(isDropped) => void end(isDropped)}
                        />
                      </View>
                    )}
                  </Animated.View>
                )
              })}
            </View>
          </ScrollView>
          {shown && (
            <Animated.View
              pointerEvents="none"
              className="absolute inset-x-3 top-0 justify-center rounded-2xl border border-border bg-card px-4 shadow-lg"
              style={[{ height: shown.row.height }, card]}
            >
              <AppText
                numberOfLines={shown.target ? 1 : 2}
                className="font-orvel-medium text-base leading-snug"
              >
                {shown.row.thread.title}
              </AppText>
              {shown.target && (
                <AppText className="text-xs text-foreground-muted">
                  {threadDragAction(shown.row.section, shown.target.section)}
                </AppText>
              )}
            </Animated.View>
          )}
        </View>
      </View>
    </ModalWindow>
  )
}
