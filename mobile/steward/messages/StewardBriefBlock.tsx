import { Pressable, useWindowDimensions, View } from "react-native"
import { tick } from "../../platform/screen/tick"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { useTouchTargetHitSlop } from "../../theme/touchTarget"
import { CardDisclosure } from "../cards/parts/CardDisclosure"
import { StewardText } from "../look/StewardText"
import { useStewardTextScale } from "../look/textScale"
import { briefLeadColor, estimateLeadWidth } from "./briefLook"
import { isStewardBriefLinkNavigable, type StewardBriefEntry, type StewardBriefLink } from "./stewardBlocks"

interface BriefRowProps {
  readonly entry: StewardBriefEntry
  readonly leadWidth: number
  /** Undefined if the row has no link. */
  readonly onPress: (() => void) | undefined
}

/** The least width of a row's text, in letters. Where the figure leaves less, the text stands below it. */
const TEXT_WIDTH = 6

const SHORT_FIGURE = /^(?=.*\d).{1,5}$/

function BriefRow({ entry: { action, lead, text, tone, unit }, leadWidth, onPress }: BriefRowProps) {
  const palette = useStewardPalette()
  const scale = useStewardTextScale()
  const { letterSize } = useAppearancePreferences()
  const color = briefLeadColor(tone, palette)
  return (
    <Pressable
      {...(onPress && {
        accessibilityRole: "button",
        accessibilityLabel: `${lead}${unit ?? ""} ${text}，${action!.label}`
      })}
      disabled={onPress === undefined}
      onPress={onPress}
      className="min-h-11 flex-row items-center gap-2.5 active:opacity-70"
      style={{
        paddingHorizontal: 12,
        paddingVertical: 9,
        borderRadius: VESKORA_RADIUS.xl,
        borderWidth: 1,
        borderColor: palette.borderHairline,
        backgroundColor: palette.outBg
      }}
    >
      <View className="min-w-0 flex-1 flex-row flex-wrap items-center gap-x-2.5">
        <View style={{ width: leadWidth }}>
          <StewardText
            weight="semibold"
            tabular
            style={{
              color,
              fontSize: SHORT_FIGURE.test(lead) ? scale.briefLeadDigitFontSize : scale.briefLeadFontSize,
              lineHeight: scale.briefLeadLineHeight
            }}
          >
            {lead}
          </StewardText>
          {unit !== null && (
            <StewardText
              style={{
                color,
                opacity: 0.78,
                fontSize: scale.briefUnitFontSize,
                lineHeight: scale.briefUnitFontSize + 3
              }}
            >
              {unit}
            </StewardText>
          )}
        </View>
        <StewardText
          style={{
            flex: 1,
            minWidth: letterSize * TEXT_WIDTH,
            fontSize: scale.briefTextFontSize,
            lineHeight: scale.briefTextLineHeight
          }}
        >
          {text}
        </StewardText>
      </View>
      {onPress && <SymbolView name="chevron.right" size={13} tintColor={palette.fgMuted} />}
    </Pressable>
  )
}

/** Opens a brief from its first line. */
function ShowAll({ count, onPress }: { readonly count: number; readonly onPress: () => void }) {
  const scale = useStewardTextScale()
  const touchTarget = useTouchTargetHitSlop()
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      {...touchTarget}
      className="grow items-end active:opacity-60"
    >
      <StewardText weight="medium" color="signal" tabular style={{ fontSize: scale.briefMetaFontSize }}>
        {`全部 ${count} 项`}
      </StewardText>
    </Pressable>
  )
}

interface StewardBriefBlockProps {
  readonly title: string | null
  readonly items: ReadonlyArray<StewardBriefEntry>
  /** How many rows show until the brief is opened. */
  readonly maxVisible?: number | undefined
  readonly onExpand?: (() => void) | undefined
  readonly onAction?: ((link: StewardBriefLink, label: string) => void) | undefined
}

/** Figures and dates below one another, each with what it means. */
export function StewardBriefBlock(props: StewardBriefBlockProps) {
  const { items, maxVisible = 0, onAction, onExpand, title } = props
  const scale = useStewardTextScale()
  const { fontScale } = useWindowDimensions()
  const visible = maxVisible > 0 ? items.slice(0, maxVisible) : items
  const hidden = items.length - visible.length
  const leadWidth = estimateLeadWidth(
    visible.map(({ lead }) => lead),
    scale.briefLeadDigitFontSize * fontScale
  )
  const pressOf = ({ action }: StewardBriefEntry) => {
    if (!action?.link || !onAction || !isStewardBriefLinkNavigable(action.link)) return undefined
    const { label, link } = action
    return () => {
      tick()
      onAction(link, label)
    }
  }
  return (
    <View className="gap-2">
      {title !== null && (
        <View className="flex-row flex-wrap items-baseline gap-x-3">
          <StewardText color="fgMuted" style={{ flexShrink: 1, fontSize: scale.briefMetaFontSize }}>
            {title}
          </StewardText>
          {hidden > 0 && onExpand && <ShowAll count={items.length} onPress={onExpand} />}
        </View>
      )}
      {visible.map((entry, place) => (
        <BriefRow key={place} entry={entry} leadWidth={leadWidth} onPress={pressOf(entry)} />
      ))}
      {hidden > 0 && onExpand && (
        <CardDisclosure label={`展开其余 ${hidden} 项`} isOpen={false} onPress={onExpand} />
      )}
    </View>
  )
}
