import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { type NamedProject, ownTitle } from "../../connection/caseNames"
import { caseKindBadge } from "../../docket/caseKindBadge"
import { KindBadge } from "../../docket/KindBadge"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText, RowText } from "../../theme/text/AppText"
import { useRowActions } from "../../theme/views/swipe/rowActions"
import { useSwipe } from "../../theme/views/swipe/swipeContext"
import { SwipeRow } from "../../theme/views/swipe/SwipeRow"
import { formatRecentThreadTime } from "./chatsDrawer"

interface Conversation {
  readonly title: string
  /** ISO 8601. */
  readonly at: string
  /** What the conversation does right now, waits for, or has said. */
  readonly summary: string | null
  readonly hasFailed: boolean
  readonly onPress: () => void
}

/** What stands in the drawer, from the top down. */
export type DrawerRowItem = { readonly key: string } & (
  | { readonly kind: "case" | "day"; readonly title: string }
  | ({ readonly kind: "of-case" } & Conversation)
  | { readonly kind: "more"; readonly total: number; readonly onPress: () => void }
  | ({
      readonly kind: "recent"
      /** True for the conversation that the drawer lies beside. */
      readonly isSelected: boolean
      readonly onDelete: () => void
    } & Conversation &
      RecentDetail)
)

interface RecentDetail {
  /** The conversation's case. Null if it belongs to none. */
  readonly ofCase: Pick<NamedProject, "parts" | "title"> | null
  /** Where the conversation is stored. */
  readonly livesOn: "phone" | "computer"
}

/** On a narrow line the name of the case is cut, and not what the conversation waits for. */
function DetailLine({
  hasFailed,
  ofCase,
  summary
}: Pick<RecentDetail, "ofCase"> & Pick<Conversation, "hasFailed" | "summary">) {
  const badge = ofCase && caseKindBadge(ownTitle(ofCase))
  if (ofCase === null && summary === null) return null
  return (
    <View className="mt-0.5 flex-row items-center gap-1.5">
      {badge !== null && <KindBadge label={badge} />}
      {ofCase !== null && (
        <RowText className="min-w-0 shrink text-xs text-foreground-muted">{ofCase.title}</RowText>
      )}
      {summary !== null && (
        <View className={ofCase === null ? "min-w-0 shrink" : "max-w-[60%] shrink-0"}>
          <RowText className={hasFailed ? "text-xs text-danger-foreground" : "text-xs text-foreground-muted"}>
            {ofCase === null ? summary : `· ${summary}`}
          </RowText>
        </View>
      )}
    </View>
  )
}

const HOMES = { phone: "iphone", computer: "laptopcomputer" } as const

function ConversationRow({
  at,
  below,
  className,
  isSelected = false,
  livesOn,
  now,
  onPress,
  title
}: Omit<Conversation, "hasFailed" | "summary"> & {
  readonly now: number
  readonly isSelected?: boolean
  readonly livesOn?: RecentDetail["livesOn"]
  readonly below?: ReactNode
  readonly className?: string
}) {
  const swipe = useSwipe()
  return (
    <Pressable
      accessibilityRole="button"
      aria-current={isSelected || undefined}
      {...useRowActions()}
      onPress={() => swipe?.close() || onPress()}
      className={joinClasses("min-h-11 flex-row items-center gap-3 py-1.5 active:opacity-60", className)}
    >
      <View className="min-w-0 flex-1">
        <RowText className="text-base">{title}</RowText>
        {below}
      </View>
      <View className="items-end gap-1">
        <AppText className="text-xs tabular-nums text-foreground-muted">
          {formatRecentThreadTime(at, now)}
        </AppText>
        {livesOn && <SymbolView name={HOMES[livesOn]} size={14} tintColorClassName="accent-icon-subtle" />}
      </View>
    </Pressable>
  )
}

const SIDES = "px-[18px]"
/** Margin and padding add up to `SIDES`, so that the text is aligned with the other rows. */
const SELECTED = "mx-2 rounded-2xl bg-subtle-strong px-2.5"
const IN_CASE = "ml-[26px] mr-[18px] border-l border-border-subtle pl-5"

export function DrawerRow({ item, now }: { readonly item: DrawerRowItem; readonly now: number }) {
  switch (item.kind) {
    case "case":
      return (
        <View className={`${SIDES} min-h-11 flex-row items-center gap-2.5 pt-2`}>
          <SymbolView name="folder" size={19} tintColorClassName="accent-icon" />
          <RowText
            accessibilityRole="header"
            numberOfLines={2}
            className="min-w-0 flex-1 font-orvel-semibold text-base"
          >
            {item.title}
          </RowText>
        </View>
      )
    case "day":
      return (
        <AppText
          accessibilityRole="header"
          className={`${SIDES} pb-1 pt-3 font-orvel-semibold text-xs text-foreground-muted`}
        >
          {item.title}
        </AppText>
      )
    case "of-case": {
      const { at, onPress, title } = item
      return (
        <View className={IN_CASE}>
          <ConversationRow {...{ at, now, onPress, title }} below={<DetailLine {...item} ofCase={null} />} />
        </View>
      )
    }
    case "more":
      return (
        <View className={IN_CASE}>
          <Pressable
            accessibilityRole="button"
            onPress={item.onPress}
            className="min-h-11 flex-row items-center gap-1.5 active:opacity-60"
          >
            <AppText className="text-sm text-foreground-muted">{`显示全部 ${item.total} 个`}</AppText>
            <SymbolView name="chevron.down" size={13} tintColorClassName="accent-icon-muted" />
          </Pressable>
        </View>
      )
    case "recent": {
      const { at, isSelected, key, livesOn, onDelete, onPress, title } = item
      const accessibilityLabel = `删除：${title}`
      const remove = { label: "删除", icon: "trash", accessibilityLabel, isDestructive: true } as const
      return (
        <SwipeRow
          id={key}
          leaving={null}
          planNow={() => [{ ...remove, onPress: onDelete, onlyByButton: true }]}
        >
          <ConversationRow
            {...{ at, isSelected, livesOn, now, onPress, title }}
            below={<DetailLine {...item} />}
            className={isSelected ? SELECTED : SIDES}
          />
        </SwipeRow>
      )
    }
  }
}
