import { useState } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { DecidingView } from "../../../theme/presses/DecidingView"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import { useStewardTextScale } from "../../look/textScale"
import { noticeGroup, type StewardInfoItem } from "../../rules/noticeGroup"
import { withWholeNumbers } from "../../rules/wholeNumbers"
import { CardDisclosure } from "../parts/CardDisclosure"
import { FoldedText } from "../parts/FoldedText"
import { StewardCardSurface } from "../parts/StewardCardSurface"

interface NoticeProps {
  readonly item: StewardInfoItem
  readonly caseTitle: string | null
}

function Notice({ caseTitle, item }: NoticeProps) {
  const palette = useStewardPalette()
  const scale = useStewardTextScale()
  const { detail, onDismiss, onOpenCase, title } = item
  return (
    <DecidingView
      style={{
        borderRadius: VESKORA_RADIUS["2xl"],
        borderWidth: 1,
        borderColor: palette.borderHairline,
        backgroundColor: palette.glassBgStrong
      }}
    >
      <View className="min-h-11 flex-row items-center">
        <Pressable
          accessibilityRole={onOpenCase && "button"}
          disabled={onOpenCase === undefined}
          onPress={onOpenCase}
          className={joinClasses(
            "min-h-11 min-w-0 flex-1 flex-row items-center gap-2 pt-2.5 pr-2 pl-3.5 active:opacity-70",
            detail === null ? "pb-2.5" : "pb-0.5"
          )}
        >
          <View className="min-w-0 flex-1 gap-0.5">
            {caseTitle !== null && (
              <StewardText size={12} weight="medium" color="fgMuted">
                {caseTitle}
              </StewardText>
            )}
            <StewardText
              weight="semibold"
              style={{ fontSize: scale.cardTitleFontSize, lineHeight: scale.cardTitleLineHeight }}
            >
              {withWholeNumbers(title)}
            </StewardText>
          </View>
          {onOpenCase && <SymbolView name="chevron.right" size={13} tintColor={palette.fgMuted} />}
        </Pressable>
        {onDismiss && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={`忽略此条发现：${title}`}
            onPress={onDismiss}
            className="h-11 w-11 items-center justify-center active:opacity-60"
          >
            <SymbolView name="xmark" size={12} tintColor={palette.fgMuted} />
          </Pressable>
        )}
      </View>
      {detail !== null && (
        <View className="px-3.5 pb-2.5">
          <FoldedText
            color="fgSecondary"
            lines={3}
            text={detail}
            style={{ fontSize: scale.cardDetailFontSize, lineHeight: scale.cardDetailLineHeight }}
          />
        </View>
      )}
    </DecidingView>
  )
}

function ToneDot({ isDanger }: { readonly isDanger: boolean }) {
  const palette = useStewardPalette()
  return (
    <View
      style={{
        width: 7,
        height: 7,
        borderRadius: 4,
        backgroundColor: isDanger ? palette.danger : palette.signal
      }}
    />
  )
}

interface StewardInfoGroupCardProps {
  /** Oldest first. */
  readonly items: ReadonlyArray<StewardInfoItem>
  readonly defaultCollapsed?: boolean
  readonly fullWidth?: boolean
}

/** Several notices of the steward in one card, which can be folded. */
export function StewardInfoGroupCard({
  defaultCollapsed = false,
  fullWidth = false,
  items
}: StewardInfoGroupCardProps) {
  const palette = useStewardPalette()
  const [isOpen, setIsOpen] = useState(!defaultCollapsed)
  const [showsAll, setShowsAll] = useState(false)
  if (items.length === 0) return null
  const group = noticeGroup(items, showsAll)
  const width = { alignSelf: "flex-start", width: fullWidth ? "100%" : "84%" } as const

  if (!isOpen) {
    return (
      <StewardCardSurface variant="tray" style={width}>
        <Pressable
          accessibilityRole="button"
          aria-expanded={false}
          onPress={() => setIsOpen(true)}
          className="min-h-11 flex-row items-center gap-2 px-3.5 py-2 active:opacity-70"
        >
          <ToneDot isDanger={group.isDanger} />
          <StewardText size={13} weight="semibold" style={{ flexShrink: 0 }}>
            {group.badge} · {items.length} 项
          </StewardText>
          <StewardText size={13} color="fgSecondary" numberOfLines={1} style={{ flex: 1 }}>
            {group.newestTitle}
          </StewardText>
          <SymbolView name="chevron.down" size={12} tintColor={palette.fgMuted} />
        </Pressable>
      </StewardCardSurface>
    )
  }
  return (
    <StewardCardSurface
      variant="tray"
      radius={VESKORA_RADIUS["4xl"]}
      style={width}
      contentStyle={{ padding: 12, gap: 8 }}
    >
      <View className="min-h-7 flex-row items-center gap-2 px-1">
        <ToneDot isDanger={group.isDanger} />
        <StewardText size={13} weight="semibold" style={{ flex: 1 }}>
          {group.badge}
        </StewardText>
        <StewardText size={12.5} color="fgMuted" tabular>
          {items.length} 项
        </StewardText>
        {defaultCollapsed && (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="收起发现分组"
            onPress={() => {
              setShowsAll(false)
              setIsOpen(false)
            }}
            className="-my-2 min-h-11 min-w-11 flex-row items-center justify-center gap-1 active:opacity-60"
          >
            <StewardText size={12.5} color="fgSecondary">
              收起
            </StewardText>
            <SymbolView name="chevron.up" size={11} tintColor={palette.fgSecondary} />
          </Pressable>
        )}
      </View>
      {group.caseTitle !== null && (
        <StewardText size={12.5} color="fgMuted" style={{ paddingHorizontal: 4 }}>
          {group.caseTitle}
        </StewardText>
      )}
      {group.rows.map((row) => (
        <Notice key={row.item.id} {...row} />
      ))}
      {(group.hidden > 0 || group.canFold) && (
        <View className="self-center">
          <CardDisclosure
            label={showsAll ? "收起" : `展开其余 ${group.hidden} 项`}
            isOpen={showsAll}
            onPress={() => setShowsAll(!showsAll)}
          />
        </View>
      )}
    </StewardCardSurface>
  )
}
