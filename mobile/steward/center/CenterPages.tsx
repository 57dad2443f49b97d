import type {
  VeskoraAssistantRule,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { Pressable, View } from "react-native"
import { StewardText } from "../look/StewardText"
import { useStewardPalette } from "../look/stewardPalette"
import { VESKORA_RADIUS } from "../look/tokens"
import { autonomyTierLabel, stageDisplayLabel } from "../rules/labels"
import { BoxRow, InsetBox } from "./CenterParts"
import { entityRole, memoryCategoryLabel } from "./centerRules"

// What a lawyer finds behind the rows of the steward's centre.

interface KnownProps {
  readonly snapshot: VeskoraAssistantSnapshot | null
}

function Caption({ children }: { readonly children: string }) {
  return (
    <StewardText
      accessibilityRole="header"
      size={12.5}
      weight="medium"
      color="fgMuted"
      style={{ paddingLeft: 4 }}
    >
      {children}
    </StewardText>
  )
}

function Nothing({ children }: { readonly children: string }) {
  return (
    <BoxRow isFirst>
      <StewardText size={14} color="fgMuted">
        {children}
      </StewardText>
    </BoxRow>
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
    <View className="gap-2">
      <Caption>个人档案记忆</Caption>
      <InsetBox>
        {memories.map(({ category, content, id }, index) => (
          <BoxRow key={id} isFirst={index === 0}>
            <StewardText size={15}>{content}</StewardText>
            <Meta>{memoryCategoryLabel(category)}</Meta>
          </BoxRow>
        ))}
        {memories.length === 0 && <Nothing>暂无个人档案记忆。</Nothing>}
      </InsetBox>
      {memoryEntities.length > 0 && (
        <>
          <View className="h-1" />
          <Caption>案件人物与机构</Caption>
          <InsetBox>
            {memoryEntities.map((entity, index) => (
              <BoxRow key={entity.id} isFirst={index === 0}>
                <StewardText size={15} weight="medium">
                  {entity.name}
                </StewardText>
                <Meta>{entityRole(entity)}</Meta>
                {entity.traits.length > 0 && (
                  <StewardText size={13} color="fgSecondary">
                    {entity.traits.join("；")}
                  </StewardText>
                )}
              </BoxRow>
            ))}
          </InsetBox>
        </>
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
    <InsetBox>
      {rules.map((rule, index) => (
        <BoxRow key={rule.id} isFirst={index === 0}>
          <View className="flex-row items-center justify-between gap-3">
            <StewardText size={15} weight="semibold" style={{ flexShrink: 1 }}>
              {stageDisplayLabel(rule.stage)}
            </StewardText>
            <StewardText size={12.5} weight="medium" color="signal">
              {autonomyTierLabel(rule.tier)}
            </StewardText>
          </View>
          <StewardText size={13.5} color="fgSecondary">
            {rule.scope}
          </StewardText>
          {rule.boundary !== "" && <Meta>{`边界：${rule.boundary}`}</Meta>}
          <TierSelector {...selector} rule={rule} />
        </BoxRow>
      ))}
      {rules.length === 0 && <Nothing>暂未同步权限设置。</Nothing>}
    </InsetBox>
  )
}

function PrefRow({
  isFirst = false,
  label,
  value
}: {
  readonly label: string
  readonly value: string
  readonly isFirst?: boolean
}) {
  return (
    <BoxRow isFirst={isFirst}>
      <View className="flex-row items-center justify-between gap-4">
        <StewardText size={14.5} style={{ flexShrink: 1 }}>
          {label}
        </StewardText>
        <StewardText size={14.5} color="fgSecondary" tabular>
          {value}
        </StewardText>
      </View>
    </BoxRow>
  )
}

export function SchedulePage({ snapshot }: KnownProps) {
  const preferences = snapshot?.schedulePreferences
  if (!preferences) {
    return (
      <InsetBox>
        <Nothing>升级电脑端梧岚后可查看提醒习惯。</Nothing>
      </InsetBox>
    )
  }
  const { briefTime, dueReminder, monthlyReconcileDays, quietHours } = preferences
  return (
    <InsetBox>
      <PrefRow isFirst label="每日晨报" value={briefTime} />
      <PrefRow label="到期期限提前提醒" value={dueReminder ? "已开启" : "已关闭"} />
      <PrefRow label="夜间免打扰" value={`${quietHours.from} – ${quietHours.to}`} />
      <PrefRow label="月末对账提前天数" value={`${monthlyReconcileDays} 天`} />
    </InsetBox>
  )
}
