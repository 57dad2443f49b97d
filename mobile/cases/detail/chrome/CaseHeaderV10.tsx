import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { Pressable, useWindowDimensions, View } from "react-native"
import { KindBadge } from "../../../docket/KindBadge"
import { useAppearancePreferences } from "../../../theme/appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../../theme/appearance/fontScale"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { showTopToast } from "../../../theme/overlays/topToast"
import { AppText } from "../../../theme/text/AppText"
import { tryCopyTextWithHaptic } from "../../../theme/text/copyText"
import { withWholeReferences } from "../../../theme/text/wholeReferences"
import {
  caseCourtNumberModel,
  caseCrumbModel,
  type CaseParty,
  type CasePartyHeader,
  casePartyHeaderModel
} from "../../rules/caseParties"
import { type NameSize, partyNameFontSize } from "../../rules/partyNameFontSize"

const LETTER_SPACING = -0.4
const PADDING = 16
/** Width of the sign between the two names, with the room around it. */
const AGAINST_WIDTH = 46

const LOOKS = {
  compact: { base: { fontSize: 20, lineHeight: 26 }, minSize: 15 },
  roomy: { base: { fontSize: 22, lineHeight: 28 }, minSize: 16 }
} as const

/** The name of a case, or those of its parties, grow with the text below them. */
export const useNameSize = (compact: boolean): NameSize => {
  const scale = useAppearancePreferences().appearance.baseFontSize / DEFAULT_BASE_FONT_SIZE
  const { fontSize, lineHeight } = LOOKS[compact ? "compact" : "roomy"].base
  return { fontSize: Math.round(fontSize * scale), lineHeight: Math.round(lineHeight * scale) }
}

function PartyBadge({ badge, isMine }: Pick<CaseParty, "badge" | "isMine">) {
  if (badge === null) return null
  return (
    <View className={joinClasses("rounded-md px-2 py-0.5", isMine ? "bg-foreground" : "bg-subtle-strong")}>
      <AppText
        maxFontSizeMultiplier={1.4}
        className={joinClasses(
          "text-xs",
          isMine ? "font-orvel-bold text-screen" : "font-orvel-medium text-foreground-secondary"
        )}
      >
        {badge}
      </AppText>
    </View>
  )
}

function Name({
  className,
  lines = 2,
  size,
  text
}: {
  readonly text: string
  readonly size: NameSize
  /** The most lines that the name may take. 0 for any number. */
  readonly lines?: number
  readonly className?: string
}) {
  return (
    <AppText
      accessibilityRole="header"
      aria-level={1}
      numberOfLines={lines}
      // No single character stands alone on the second line.
      textBreakStrategy="balanced"
      className={joinClasses("font-orvel-bold web:text-balance", className)}
      style={{ ...size, letterSpacing: LETTER_SPACING }}
    >
      {text}
    </AppText>
  )
}

function Parties({
  compact,
  parties,
  width
}: {
  readonly parties: CasePartyHeader
  readonly compact: boolean
  /** Width of the page, in points. */
  readonly width: number
}) {
  const { fontScale } = useWindowDimensions()
  const base = useNameSize(compact)
  if (parties.kind === "title") return <Name text={parties.title} size={base} lines={0} />
  if (parties.kind === "single") {
    return (
      <View className="items-start gap-1.5">
        <Name text={parties.party.name} size={base} />
        <PartyBadge {...parties.party} />
      </View>
    )
  }
  const { first, second } = parties
  const size = partyNameFontSize({
    names: [first.name, second.name],
    columnWidth: (width - 2 * PADDING - AGAINST_WIDTH) / 2,
    base,
    minSize: LOOKS[compact ? "compact" : "roomy"].minSize,
    letterSpacing: LETTER_SPACING,
    fontScale
  })
  return (
    <View className="flex-row">
      <View className="min-w-0 flex-1 items-start gap-1.5">
        <Name text={first.name} size={size} />
        <PartyBadge {...first} />
      </View>
      <View className="items-center" style={{ width: AGAINST_WIDTH }}>
        <View className="h-7 w-7 items-center justify-center rounded-full bg-subtle-strong">
          <AppText allowFontScaling={false} className="text-[13px] text-foreground-secondary">
            诉
          </AppText>
        </View>
      </View>
      <View className="min-w-0 flex-1 items-end gap-1.5">
        <Name className="text-right" text={second.name} size={size} />
        <PartyBadge {...second} />
      </View>
    </View>
  )
}

const copyNumber = async (caseNumber: string) => {
  if (await tryCopyTextWithHaptic(caseNumber, { target: "case number" })) showTopToast("案号已复制")
}

function CourtAndNumber({ overview }: { readonly overview: VeskoraCaseOverview }) {
  const line = caseCourtNumberModel(overview)
  if (line === null) return null
  const { copyValue, text } = line
  return (
    <Pressable
      accessibilityRole={copyValue === null ? "text" : "button"}
      accessibilityLabel={copyValue === null ? text : `复制案号 ${copyValue}`}
      disabled={copyValue === null}
      onPress={() => copyValue !== null && void copyNumber(copyValue)}
      className="min-h-11 flex-row items-center gap-2 active:opacity-60"
    >
      <SymbolView name="building.columns" size={16} tintColorClassName="accent-icon-muted" />
      <AppText className="min-w-0 flex-1 text-sm tabular-nums text-foreground-muted">
        {withWholeReferences(text)}
      </AppText>
      {copyValue !== null && (
        <SymbolView name="doc.on.doc" size={14} tintColorClassName="accent-icon-subtle" />
      )}
    </Pressable>
  )
}

function Stages({ steps }: { readonly steps: VeskoraCaseOverview["stage"]["steps"] }) {
  if (steps.length === 0) return null
  return (
    <View className="flex-row gap-1.5">
      {steps.map(({ label, stage, state }) => {
        const isCurrent = state === "current"
        return (
          <View key={stage} className="min-w-0 flex-1 gap-1">
            <View
              className={joinClasses(
                "h-1 rounded-full",
                isCurrent || state === "done" ? "bg-foreground" : "bg-subtle-strong"
              )}
            />
            <AppText
              numberOfLines={2}
              className={joinClasses("text-xs", isCurrent ? "font-orvel-bold" : "text-foreground-muted")}
            >
              {label}
            </AppText>
            {isCurrent && <AppText className="text-2xs text-foreground-muted">进行中</AppText>}
          </View>
        )
      })}
    </View>
  )
}

/** The parties, the cause of action, the court and the stage of a case. */
export function CaseHeaderV10({
  compact,
  overview,
  showCourtNumber,
  width
}: {
  readonly overview: VeskoraCaseOverview
  readonly compact: boolean
  readonly showCourtNumber: boolean
  readonly width: number
}) {
  const crumb = caseCrumbModel(overview)
  return (
    <View className="gap-3 px-4">
      <View className="flex-row items-center gap-1.5">
        <KindBadge label={crumb.badge} />
        <AppText numberOfLines={1} className="min-w-0 shrink text-sm text-foreground-muted">
          {crumb.text}
        </AppText>
      </View>
      <Parties parties={casePartyHeaderModel(overview)} compact={compact} width={width} />
      {showCourtNumber && <CourtAndNumber overview={overview} />}
      <Stages steps={overview.stage.steps} />
    </View>
  )
}
