import { useAtomValue } from "@effect/atom-react/Hooks"
import { useEffect, useState } from "react"
import { Pressable, View } from "react-native"
import { whenBack } from "../../connection/away"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { SpokenAlert } from "../../theme/views/SpokenAlert"
import { StewardCardSurface } from "../cards/parts/StewardCardSurface"
import { stewardSilenceAtom } from "../data/stewardCells"
import { askFromDesk, leaveCase, openPrompts } from "../desk/deskPresses"
import { changeDesk, type StewardDesk, useDesk } from "../desk/stewardDesk"
import { StewardText } from "../look/StewardText"
import { useStewardTextScale } from "../look/textScale"
import { ThinkingPill } from "../messages/ThinkingPill"
import { LONG_THOUGHT_S, thinkingSince, thinkingText } from "../messages/thinkingText"
import { ChatPill } from "./ChatPill"
import type { ChatRow, PracticeQuickPlay } from "./chatRows"
import { RETRYING, retrySteward, STOPPING, stopSteward, useIsBusy } from "./pressing"

type RowOf<Kind extends ChatRow["kind"]> = Extract<ChatRow, { kind: Kind }>

interface TextButtonProps {
  readonly label: string
  readonly color?: "danger" | "signal"
  readonly accessibilityLabel?: string
  readonly disabled?: boolean
  readonly onPress: () => void
}

/** A text button at the end of a line. Its touch area is larger than it looks. */
function TextButton({
  accessibilityLabel,
  color = "signal",
  disabled = false,
  label,
  onPress
}: TextButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      {...(accessibilityLabel !== undefined && { accessibilityLabel })}
      disabled={disabled}
      onPress={onPress}
      className="-my-2 min-h-11 min-w-11 items-center justify-center active:opacity-60"
    >
      <StewardText size={13} weight="semibold" color={color}>
        {label}
      </StewardText>
    </Pressable>
  )
}

/** Names the case that the whole conversation is about. */
export function ScopeRow({ desk, row }: { readonly desk: StewardDesk; readonly row: RowOf<"scope"> }) {
  const palette = useStewardPalette()
  return (
    <View
      className="flex-row items-center gap-3"
      style={{
        paddingHorizontal: 14,
        paddingVertical: 10,
        borderRadius: VESKORA_RADIUS["2xl"],
        backgroundColor: palette.signalSoft
      }}
    >
      <StewardText size={13} color="fgSecondary" style={{ flex: 1 }}>
        当前案件：
        <StewardText size={13} weight="semibold">
          {row.projectTitle}
        </StewardText>
        {" · 发言将自动归入本案"}
      </StewardText>
      <TextButton label="切回全局" onPress={() => leaveCase(desk)} />
    </View>
  )
}

export function LeftOutRow({ row }: { readonly row: RowOf<"left_out"> }) {
  return (
    <StewardText size={13} color="fgSecondary">
      {`另有 ${row.count} 项没有读出，请到电脑上查看。`}
    </StewardText>
  )
}

/** A summary of the lawyer's open work. Shown while the conversation is still empty. */
export function LeadRow({ row }: { readonly row: RowOf<"lead"> }) {
  const scale = useStewardTextScale()
  const size = { fontSize: scale.bubbleFontSize, lineHeight: scale.bubbleLineHeight }
  return (
    <StewardCardSurface
      variant="glass"
      radius={VESKORA_RADIUS["3xl"]}
      style={{ alignSelf: "flex-start", maxWidth: "90%" }}
      contentStyle={{ paddingHorizontal: 15, paddingVertical: 11 }}
    >
      <StewardText selectable style={size}>
        {row.runs.map(({ strong, text }, place) => (
          <StewardText key={place} weight={strong ? "semibold" : "regular"} style={size}>
            {text}
          </StewardText>
        ))}
      </StewardText>
    </StewardCardSurface>
  )
}

export function SnoozedRow({ desk, row }: { readonly desk: StewardDesk; readonly row: RowOf<"snoozed"> }) {
  const palette = useStewardPalette()
  return (
    <View className="self-start">
      <ChatPill
        label={`稍后提醒（${row.count}）`}
        isOpen={row.isOpen}
        onPress={() => changeDesk(desk, { showsSnoozed: !row.isOpen })}
      >
        <SymbolView
          name={row.isOpen ? "chevron.up" : "chevron.down"}
          size={12}
          tintColor={palette.fgSecondary}
        />
      </ChatPill>
    </View>
  )
}

const SECOND_MS = 1000

/** Shows how long the steward has been answering. Counts from when it is mounted, so every answer needs a key of its own. */
export function StewardThinkingPill({
  desk,
  row: { askedAt, stepLabel }
}: {
  readonly desk: StewardDesk
  readonly row: RowOf<"thinking">
}) {
  const [since] = useState(() => thinkingSince(askedAt, Date.now()))
  const [now, setNow] = useState(since)
  const stopping = useIsBusy(desk.environmentId, STOPPING)
  useEffect(() => {
    const tick = () => setNow(Date.now())
    tick()
    const timer = setInterval(tick, SECOND_MS)
    return () => clearInterval(timer)
  }, [])
  const seconds = Math.max(0, Math.floor((now - since) / SECOND_MS))
  const isAway = useAtomValue(stewardSilenceAtom(desk.environmentId)) === "away"
  const back = whenBack(useIsPhoneOffline())
  // While the computer is away, nobody knows whether the steward is still answering, and it can't be stopped.
  if (isAway) return <ThinkingPill text={`${back}显示答复`} />
  return (
    <ThinkingPill text={thinkingText(stepLabel, seconds)}>
      {seconds >= LONG_THOUGHT_S && (
        <TextButton
          label={stopping ? "停止中…" : "停止"}
          color="danger"
          disabled={stopping}
          onPress={() => void stopSteward(desk.environmentId)}
        />
      )}
    </ThinkingPill>
  )
}

/** Why the last question has no answer, and the way to another try. */
export function BrokenRow({
  desk,
  row: { error }
}: {
  readonly desk: StewardDesk
  readonly row: RowOf<"broken">
}) {
  const palette = useStewardPalette()
  const retrying = useIsBusy(desk.environmentId, RETRYING)
  const hasFailed = error !== null
  const text = error ?? "上一轮已停止，尚未收到回复。"
  return (
    <View
      accessibilityRole="alert"
      className="max-w-[90%] flex-row items-center gap-2.5 self-start"
      style={{
        paddingHorizontal: 14,
        paddingVertical: 10,
        borderRadius: VESKORA_RADIUS["2xl"],
        backgroundColor: hasFailed ? palette.dangerSoft : palette.cardBtnBg
      }}
    >
      <SymbolView
        name={hasFailed ? "exclamationmark.triangle" : "arrow.clockwise"}
        size={15}
        tintColor={hasFailed ? palette.danger : palette.fgSecondary}
      />
      <StewardText size={13.5} color={hasFailed ? "danger" : "fgSecondary"} style={{ flexShrink: 1 }}>
        {text}
      </StewardText>
      <SpokenAlert text={text} />
      <TextButton
        label={retrying ? "重试中…" : "重试"}
        accessibilityLabel={retrying ? "正在重试" : "重试上一轮回复"}
        disabled={retrying}
        onPress={() => void retrySteward(desk.environmentId)}
      />
    </View>
  )
}

function PlayChip({ onPress, play }: { readonly play: PracticeQuickPlay; readonly onPress: () => void }) {
  const palette = useStewardPalette()
  const isDanger = play.tone === "danger"
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className="min-h-11 max-w-full flex-row items-center gap-2 active:opacity-70"
      style={{
        paddingLeft: 8,
        paddingRight: 14,
        borderRadius: VESKORA_RADIUS.pill,
        borderWidth: 1,
        borderColor: palette.glassBorder,
        backgroundColor: palette.glassBg
      }}
    >
      <View
        style={{
          paddingHorizontal: 8,
          paddingVertical: 3,
          borderRadius: VESKORA_RADIUS.pill,
          backgroundColor: isDanger ? palette.dangerSoft : palette.signalSoft
        }}
      >
        <StewardText size={12} weight="medium" color={isDanger ? "danger" : "signal"}>
          {play.tag}
        </StewardText>
      </View>
      <StewardText size={14} style={{ flexShrink: 1 }}>
        {play.label}
      </StewardText>
    </Pressable>
  )
}

export function PlaysRow({
  desk,
  row: { plays }
}: {
  readonly desk: StewardDesk
  readonly row: RowOf<"plays">
}) {
  const projectId = useDesk(desk, "project")?.id ?? null
  return (
    <View className="gap-2.5 pt-2">
      <View className="min-h-7 flex-row items-center justify-between px-1">
        <StewardText size={13} color="fgMuted">
          快捷吩咐
        </StewardText>
        <TextButton label="全部常办提示词" onPress={() => openPrompts(desk)} />
      </View>
      <View className="flex-row flex-wrap gap-2">
        {plays.map((play) => (
          <PlayChip
            key={play.label}
            play={play}
            onPress={() => void askFromDesk(desk, play.prompt, { projectId })}
          />
        ))}
      </View>
    </View>
  )
}
