import type {
  VeskoraAssistantRule,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { ROW_LINE, RowGroup } from "../../theme/views/rows/RowGroup"
import { ValueRow } from "../../theme/views/rows/ValueRow"
import { StewardText } from "../look/StewardText"
import { autonomyTierLabel, stageDisplayLabel } from "../rules/labels"
import { entityRole, memoryCategoryLabel } from "./centerRules"

// What a lawyer finds behind the rows of the steward's centre.

interface KnownProps {
  readonly snapshot: VeskoraAssistantSnapshot | null
}

/** A row for a text of any length, with room for more below the text. */
function TextRow({ children }: { readonly children: ReactNode }) {
  return <View className={`px-4 py-3 ${ROW_LINE}`}>{children}</View>
}

function Nothing({ children }: { readonly children: string }) {
  return (
    <TextRow>
      <StewardText size={14} color="fgMuted">
        {children}
      </StewardText>
    </TextRow>
  )
}

function Meta({ children }: { readonly children: string }) {
  return (
    <StewardText size={12.5} color="fgMuted">
      {children}
    </StewardText>
  )
}

export function MemoriesPage({ snapshot }: KnownProps) {
  const { memories = [], memoryEntities = [] } = snapshot ?? {}
  return (
    <View className="gap-4">
      <RowGroup title="个人档案记忆">
        {memories.map(({ category, content, id }) => (
          <TextRow key={id}>
            <StewardText size={15}>{content}</StewardText>
            <Meta>{memoryCategoryLabel(category)}</Meta>
          </TextRow>
        ))}
        {memories.length === 0 && <Nothing>暂无个人档案记忆。</Nothing>}
      </RowGroup>
      {memoryEntities.length > 0 && (
        <RowGroup title="案件人物与机构">
          {memoryEntities.map((entity) => (
            <TextRow key={entity.id}>
              <StewardText size={15} weight="medium">
                {entity.name}
              </StewardText>
              <Meta>{entityRole(entity)}</Meta>
              {entity.traits.length > 0 && (
                <StewardText size={13} color="fgSecondary">
                  {entity.traits.join("；")}
                </StewardText>
              )}
            </TextRow>
          ))}
        </RowGroup>
      )}
    </View>
  )
}

const TIERS = ["auto", "instruct", "ask", "human_only"] as const

export type SetRuleTier = (ruleId: string, tier: (typeof TIERS)[number]) => void

interface TierSelectorProps {
  readonly onSetRuleTier: SetRuleTier
  readonly rule: VeskoraAssistantRule
  readonly disabled: boolean
}

function TierSelector({ disabled, onSetRuleTier, rule }: TierSelectorProps) {
  const palette = useStewardPalette()
  return (
    <View
      accessibilityRole="radiogroup"
      accessibilityLabel={`${stageDisplayLabel(rule.stage)}的权限`}
      className="mt-2.5 flex-row p-[3px]"
      style={{
        borderRadius: VESKORA_RADIUS["2xl"],
        backgroundColor: palette.cardBtnBg,
        opacity: disabled ? 0.5 : 1
      }}
    >
      {TIERS.map((tier) => {
        const isChosen = tier === rule.tier
        return (
          <Pressable
            key={tier}
            accessibilityRole="radio"
            aria-checked={isChosen}
            disabled={disabled}
            onPress={() => onSetRuleTier(rule.id, tier)}
            className="min-h-11 min-w-0 flex-1 items-center justify-center px-1 active:opacity-60"
            style={{
              borderRadius: VESKORA_RADIUS["2xl"] - 3,
              backgroundColor: isChosen ? palette.inkAccent : "transparent"
            }}
          >
            <StewardText
              size={12.5}
              weight={isChosen ? "semibold" : "regular"}
              color={isChosen ? "inkAccentFg" : "fgSecondary"}
              style={{ textAlign: "center" }}
            >
              {autonomyTierLabel(tier)}
            </StewardText>
          </Pressable>
        )
      })}
    </View>
  )
}

interface RulesPageProps extends KnownProps {
  readonly onSetRuleTier: SetRuleTier
  readonly disabled: boolean
}

export function RulesPage({ snapshot, ...selector }: RulesPageProps) {
  const { rules = [] } = snapshot ?? {}
  return (
    <RowGroup>
      {rules.map((rule) => (
        <TextRow key={rule.id}>
          <View className="flex-row items-center justify-between gap-3">
            <StewardText size={15} weight="semibold" style={{ flexShrink: 1 }}>
              {stageDisplayLabel(rule.stage)}
            </StewardText>
            <StewardText size={12.5} weight="medium" color="signal">
              {autonomyTierLabel(rule.tier) ?? "其他权限"}
            </StewardText>
          </View>
          <StewardText size={13.5} color="fgSecondary">
            {rule.scope}
          </StewardText>
          {rule.boundary !== "" && <Meta>{`边界：${rule.boundary}`}</Meta>}
          <TierSelector {...selector} rule={rule} />
        </TextRow>
      ))}
      {rules.length === 0 && <Nothing>暂未同步权限设置。</Nothing>}
    </RowGroup>
  )
}

export function SchedulePage({ snapshot }: KnownProps) {
  const preferences = snapshot?.schedulePreferences
  if (!preferences) {
    return (
      <RowGroup>
        <Nothing>升级电脑端梧岚后可查看提醒习惯。</Nothing>
      </RowGroup>
    )
  }
  const { briefTime, dueReminder, monthlyReconcileDays, quietHours } = preferences
  return (
    <RowGroup>
      <ValueRow label="每日晨报">{briefTime}</ValueRow>
      <ValueRow label="到期期限提前提醒" description="写在对话里，手机不会响">
        {dueReminder ? "已开启" : "已关闭"}
      </ValueRow>
      <ValueRow label="夜间免打扰">{`${quietHours.from} – ${quietHours.to}`}</ValueRow>
      <ValueRow label="月末对账提前天数">{`${monthlyReconcileDays} 天`}</ValueRow>
    </RowGroup>
  )
}
