import { useAtomValue } from "@effect/atom-react/Hooks"
import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { usePreferredName } from "../../account/preferredNameStore"
import { useIsTakenOver } from "../../connection/computers/tabEnvironments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { LinkRow } from "../../theme/views/rows/LinkRow"
import { ROW_LINE, Rows } from "../../theme/views/rows/RowGroup"
import { commandSteward, useIsAnythingBusy } from "../chat/pressing"
import { setAssistantAutonomyTier } from "../data/assistantCommands"
import { stewardReachAtom, stewardSnapshotAtom } from "../data/stewardCells"
import { closeSheet, openPrompts, patrolFromDesk } from "../desk/deskPresses"
import { type StewardDesk, useDesk } from "../desk/stewardDesk"
import { StewardAvatar } from "../face/StewardAvatar"
import { StewardText } from "../look/StewardText"
import { Dot } from "../pages/PageCard"
import { PRACTICE_CATEGORY_COUNT } from "../prompts/practicePrompts"
import { assistantDisplayName } from "../rules/labels"
import { StewardSheet } from "../sheets/StewardSheet"
import { MemoriesPage, RulesPage, SchedulePage, type SetRuleTier } from "./CenterPages"
import { centerCounts, syncLevel } from "./centerRules"
import { StatItem } from "./StatItem"

interface StewardCenterProps {
  readonly desk: StewardDesk
  readonly onOpenShowcase: () => void
}

const PAGE_TITLES = { memories: "记忆与偏好", rules: "权限与守则", schedule: "提醒习惯" } as const

type CenterSheetPage = keyof typeof PAGE_TITLES

type Counts = ReturnType<typeof centerCounts>

interface KnownProps {
  readonly environmentId: string
  readonly snapshot: VeskoraAssistantSnapshot | null
}

function ComputerBox({ counts, environmentId, snapshot }: KnownProps & { readonly counts: Counts }) {
  const { label, reachable, v2 } = useAtomValue(stewardReachAtom(environmentId))
  const palette = useStewardPalette()
  const away = useIsTakenOver(environmentId) ? "别处在用" : "电脑未在线"
  const absence = useIsPhoneOffline() ? PHONE_OFFLINE : away
  return (
    <View style={{ borderRadius: VESKORA_RADIUS["3xl"], backgroundColor: palette.modalInset }}>
      <View className="min-h-12 flex-row items-center gap-2 px-4 py-2">
        <Dot color={reachable && snapshot !== null ? palette.ok : palette.fgMuted} />
        <StewardText size={14.5} weight="semibold" numberOfLines={1} style={{ flex: 1 }}>
          {label}
        </StewardText>
        <View className="rounded-full px-2.5 py-1" style={{ backgroundColor: palette.cardBtnBg }}>
          <StewardText size={12} color="fgSecondary" numberOfLines={1}>
            {syncLevel(reachable ? null : absence, v2)}
          </StewardText>
        </View>
      </View>
      <View className="mx-4 flex-row py-3" style={{ borderTopWidth: 1, borderColor: palette.borderHairline }}>
        <StatItem label="待确认" value={counts.waiting} />
        <StatItem label="跟进中" value={counts.following} />
        <StatItem label="已记住" value={counts.remembered} />
      </View>
    </View>
  )
}

interface MainPageProps extends KnownProps {
  readonly center: StewardCenterProps
  readonly onOpen: (page: CenterSheetPage) => void
  /** Closes the sheet, then runs `next`, which opens another page. */
  readonly onLeaveFor: (next: () => void) => void
}

function MainPage({ center, onLeaveFor, onOpen, ...known }: MainPageProps) {
  const { desk, onOpenShowcase } = center
  const counts = centerCounts(known.snapshot)
  const { briefTime, quietHours } = known.snapshot?.schedulePreferences ?? {}
  return (
    <View>
      <ComputerBox {...known} counts={counts} />
      {/* The rows go from edge to edge of the sheet, so that all of them are visible at once. */}
      <View className="-mx-4 pt-1">
        <Rows>
          <LinkRow
            icon="brain"
            label={PAGE_TITLES.memories}
            description="口径偏好、案情事实与提醒习惯"
            value={`${counts.remembered} 条`}
            onPress={() => onOpen("memories")}
          />
          <LinkRow
            icon="slider.horizontal.3"
            label={PAGE_TITLES.rules}
            description="设定哪些环节自己办、哪些先问你"
            value={`${counts.rules} 项`}
            onPress={() => onOpen("rules")}
          />
          <LinkRow
            icon="bell.badge"
            label={PAGE_TITLES.schedule}
            description={quietHours ? `免打扰 ${quietHours.from}–${quietHours.to}` : "晨报与免打扰时段"}
            value={briefTime ?? "默认"}
            onPress={() => onOpen("schedule")}
          />
          <LinkRow
            icon="sparkles"
            label="常办与提示词库"
            description="按场景套模板，填两字直接发给助理"
            value={`${PRACTICE_CATEGORY_COUNT} 类`}
            onPress={() => onLeaveFor(() => openPrompts(desk))}
          />
          <LinkRow
            icon="square.grid.2x2"
            label="全卡图鉴预览"
            description="逐一查看所有卡片样式与对应提问（本地演示）"
            value={`${STEWARD_SAMPLES.length} 类`}
            onPress={() => onLeaveFor(onOpenShowcase)}
          />
        </Rows>
      </View>
    </View>
  )
}

/** The button that starts a patrol. It stays below the scrolling content. */
function PatrolRow({ disabled, onPress }: { readonly disabled: boolean; readonly onPress: () => void }) {
  const palette = useStewardPalette()
  return (
    <Pressable
      accessibilityRole="button"
      disabled={disabled}
      onPress={onPress}
      className={`min-h-14 flex-row items-center gap-3 px-6 py-2 active:opacity-60 ${ROW_LINE}`}
      style={disabled && { opacity: 0.5 }}
    >
      <SymbolView name="arrow.clockwise" size={20} tintColor={palette.signal} />
      <StewardText size={16} weight="medium" color="signal" style={{ flex: 1 }}>
        现在盘一遍在办案
      </StewardText>
      <SymbolView name="chevron.right" size={12} tintColor={palette.signal} />
    </Pressable>
  )
}

/** Who the steward is, what it knows, and how freely it may act. */
export function StewardCenterModal(props: StewardCenterProps) {
  const { desk } = props
  const { environmentId } = desk
  const { reachable, v2 } = useAtomValue(stewardReachAtom(environmentId))
  const isOpen = useDesk(desk, "sheet") === "center"
  const snapshot = useAtomValue(stewardSnapshotAtom(environmentId), (said) => (isOpen ? said : null))
  const palette = useStewardPalette()
  const name = assistantDisplayName(usePreferredName())
  const isBusy = useIsAnythingBusy(environmentId)
  const [page, setPage] = useState<CenterSheetPage | null>(null)
  if (!isOpen) return null

  const canCommand = reachable && v2 && !isBusy
  const setRuleTier: SetRuleTier = (ruleId, tier) =>
    void commandSteward(environmentId, `rule:${ruleId}`, () =>
      setAssistantAutonomyTier({ environmentId, ruleId, tier })
    )
  const close = () => {
    setPage(null)
    closeSheet(desk)
  }
  const leaveFor = (next: () => void) => {
    close()
    next()
  }
  const sheet = { closeLabel: "关闭助理浮卡", onClose: close }
  if (page === null) {
    const isActive = (snapshot?.doing.length ?? 0) > 0 || snapshot?.conversationStatus === "running"
    return (
      <StewardSheet
        {...sheet}
        title={name}
        subtitle="与电脑端共用同一份档案与记忆"
        footer={<PatrolRow disabled={!canCommand} onPress={() => leaveFor(() => patrolFromDesk(desk))} />}
        leading={
          <StewardAvatar
            size={38}
            dark={palette.dark}
            active={isActive}
            avatarUrl={snapshot?.avatarDataUrl ?? null}
            ring={palette.modalBg}
          />
        }
      >
        <MainPage
          center={props}
          environmentId={environmentId}
          snapshot={snapshot}
          onOpen={setPage}
          onLeaveFor={leaveFor}
        />
      </StewardSheet>
    )
  }
  return (
    <StewardSheet {...sheet} title={PAGE_TITLES[page]} onBack={() => setPage(null)}>
      {page === "memories" && <MemoriesPage snapshot={snapshot} />}
      {page === "rules" && (
        <RulesPage snapshot={snapshot} disabled={!canCommand} onSetRuleTier={setRuleTier} />
      )}
      {page === "schedule" && <SchedulePage snapshot={snapshot} />}
    </StewardSheet>
  )
}
