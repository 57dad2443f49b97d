import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { useState } from "react"
import { Pressable, ScrollView, View } from "react-native"
import Animated from "react-native-reanimated"
import { useProjects } from "../../connection/environmentProjects"
import { useServerConfigs } from "../../connection/environmentServers"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../theme/appearance/fontScale"
import { SymbolView } from "../../theme/icons/SymbolView"
import { ModalWindow } from "../../theme/overlays/ModalWindow"
import { AppText } from "../../theme/text/AppText"
import { useAlarm } from "../../theme/time/useAlarm"
import { ControlPill } from "../../theme/views/ControlPill"
import { moveThread } from "../actions/moveThread"
import { capableComputersAtom, type ThreadCapability } from "../actions/threadCapabilities"
import { useWakingNow } from "../list/useWakingNow"
import { shelfRulesAtom } from "../order/orderedSection"
import { createThreadMovePlanner, threadDragAction, type ThreadSection } from "../order/threadMoves"
import { projectNames } from "../projects/projectGroups"
import { buildThreadListV2Items } from "../sections/threadSections"
import { gapPosition, layArrangement, SECTION_LABELS, threadDragGapOffset } from "./arrangementRows"
import { DragHandle } from "./DragHandle"
import { rowMoves } from "./rowMoves"
import { type ThreadRow, useRowDrag } from "./useRowDrag"

const useSections = (allThreads: ReadonlyArray<ScopedThreadShell>) => {
  const { now, onWake } = useWakingNow()
  const rules = useAtomValue(shelfRulesAtom)
  const shown = allThreads.filter(({ archivedAt }) => archivedAt === null)
  const sections = buildThreadListV2Items(shown, { ...rules, now })
  useAlarm(sections.snoozed[0]?.snoozedUntil ?? null, onWake)
  return { now, sections }
}

/** The sections, and what may go where. */
const useArrangement = (expanded: ReadonlySet<ThreadSection>) => {
  const allThreads = useThreadShells()
  const { now, sections } = useSections(allThreads)
  const { letterSize } = useAppearancePreferences()
  const ofPins = useAtomValue(capableComputersAtom("threadPinReorder"))
  const ofActive = useAtomValue(capableComputersAtom("threadActiveReorder"))
  return {
    now,
    sections,
    rows: layArrangement(sections, expanded, letterSize / DEFAULT_BASE_FONT_SIZE),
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
  const [expanded, setExpanded] = useState<ReadonlySet<ThreadSection>>(new Set())
  const { canReorder, now, planners, rows, sections } = useArrangement(expanded)
  // Many conversations have the same title, such as the one that each case has with its assistant.
  const caseOf = projectNames(
    useProjects().map(({ environmentId, id: projectId, title }) => ({
      title,
      projectRefs: [{ environmentId, projectId }]
    }))
  )

  const supports = ({ environmentId }: ScopedThreadShell, capability: ThreadCapability) =>
    configs.get(environmentId)?.environment.capabilities[capability] === true

  const { begin, card, contentHeight, drag, end, move, onLayout, scrollView, visibleRows } = useRowDrag({
    rows,
    planners,
    canSettle: (thread) => supports(thread, "threadSettlement")
  })

  const movesOf = (row: ThreadRow) =>
    rowMoves(row, { planners, now, can: (capability) => supports(row.thread, capability) })

  const gap = drag && gapPosition(rows, drag.row, drag.target)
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
        <View className="min-h-0 flex-1 overflow-hidden" onLayout={onLayout}>
          <ScrollView {...scrollView}>
            <View style={{ height: contentHeight }}>
              {visibleRows.map((row) => {
                const { key, offset, section, thread } = row
                const shift =
                  drag && gap !== null
                    ? threadDragGapOffset(offset, drag.row.offset, drag.row.height, gap)
                    : 0
                return (
                  <Animated.View
                    key={key}
                    className="absolute inset-x-0"
                    style={{
                      top: offset,
                      height: row.height,
                      opacity: drag?.row.key === key ? 0 : 1,
                      transform: [{ translateY: shift }],
                      transitionProperty: "transform",
                      transitionDuration: drag === null ? 0 : 160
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
                          disabled={!canReorder(thread)}
                          moves={movesOf({ ...row, thread })}
                          onMove={(chosen) => void moveThread(thread, chosen)}
                          onDragStart={() => begin({ ...row, thread })}
                          onDrag={move}
                          onDragEnd={(isDropped) => void end(isDropped)}
                        />
                      </View>
                    )}
                  </Animated.View>
                )
              })}
            </View>
          </ScrollView>
          {drag && (
            <Animated.View
              pointerEvents="none"
              className="absolute inset-x-3 top-0 justify-center rounded-2xl border border-border bg-card px-4 shadow-lg"
              style={[{ height: drag.row.height }, card]}
            >
              <AppText
                numberOfLines={drag.target ? 1 : 2}
                className="font-orvel-medium text-base leading-snug"
              >
                {drag.row.thread.title}
              </AppText>
              {drag.target && (
                <AppText className="text-xs text-foreground-muted">
                  {threadDragAction(drag.row.section, drag.target.section)}
                </AppText>
              )}
            </Animated.View>
          )}
        </View>
      </View>
    </ModalWindow>
  )
}
