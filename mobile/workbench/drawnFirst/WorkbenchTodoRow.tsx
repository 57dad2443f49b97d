import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { useTouchTargetHitSlop } from "../../theme/touchTarget"
import { isItemOverdue, workbenchDueLabel } from "../rules/tones"
import { spokenTitle, type WorkbenchItem } from "../rules/workbenchItems"
import { CaseLine } from "./CaseLine"
import { DateMark } from "./DateMark"
import { DuePill } from "./DuePill"

function Tick({
  isOverdue,
  item,
  onPress
}: {
  readonly item: WorkbenchItem
  readonly isOverdue: boolean
  readonly onPress: () => void
}) {
  const { checkable, completed, showCheckbox } = item
  if (!showCheckbox) {
    return (
      <View className="h-11 w-11 items-center justify-center">
        <DateMark isRed={isOverdue} />
      </View>
    )
  }
  return (
    <Pressable
      accessibilityRole="checkbox"
      accessibilityLabel={`${completed ? "撤销完成" : "标记完成"}：${spokenTitle(item)}`}
      aria-checked={completed}
      disabled={!checkable}
      onPress={onPress}
      className={joinClasses("h-11 w-11 items-center justify-center", !checkable && "opacity-40")}
    >
      <View
        className={joinClasses(
          "h-6 w-6 items-center justify-center rounded-full border-[1.5px]",
          completed && "border-foreground bg-foreground",
          !completed && (isOverdue ? "border-danger-foreground" : "border-foreground-tertiary")
        )}
      >
        {completed && <SymbolView name="checkmark" size={13} tintColorClassName="accent-screen" />}
      </View>
    </Pressable>
  )
}

function TakeBack({ onPress, title }: { readonly title: string; readonly onPress: () => void }) {
  const touchTarget = useTouchTargetHitSlop()
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`撤回：${title}`}
      onPress={onPress}
      {...touchTarget}
      className="rounded-full bg-subtle-strong px-3 py-1.5 active:opacity-60"
    >
      <AppText className="font-orvel-medium text-xs">撤回</AppText>
    </Pressable>
  )
}

/** The least width of a title, in letters. Where the due date leaves less, it stands below the title. */
const TITLE_WIDTH = 8

export interface TodoRowProps {
  readonly item: WorkbenchItem
  readonly today: string
  /** True if the item was ticked a moment ago, and the tick can be undone. */
  readonly canUndo: boolean
  readonly onToggle: (item: WorkbenchItem) => void
  readonly onOpen: (item: WorkbenchItem) => void
  /** Shown below the title, in place of the item's case. */
  readonly note?: ReactNode
}

/** A to-do, with a box to tick. */
export function WorkbenchTodoRow({ canUndo, item, note, onOpen, onToggle, today }: TodoRowProps) {
  const { caseName, completed, target, title } = item
  const text = caseName ?? item.subtitle
  const due = workbenchDueLabel(item, today)
  const { letterSize } = useAppearancePreferences()
  return (
    <View className="-ml-2.5 flex-row items-center">
      <Tick item={item} isOverdue={isItemOverdue(item, today)} onPress={() => onToggle(item)} />
      <View className="min-h-14 min-w-0 flex-1 flex-row flex-wrap content-center items-center justify-end gap-x-3 gap-y-1 border-b border-separator py-2.5">
        <Pressable
          accessibilityRole={target === null ? "text" : "button"}
          // A note is read out as it stands, after the title.
          {...(note === undefined && { accessibilityLabel: text === "" ? title : `${title}，${text}` })}
          disabled={target === null}
          onPress={() => onOpen(item)}
          style={{ minWidth: letterSize * TITLE_WIDTH }}
          className="flex-1 gap-0.5 active:opacity-60"
        >
          <AppText
            numberOfLines={2}
            className={joinClasses("text-base", completed && "text-foreground-muted line-through")}
          >
            {title}
          </AppText>
          {note ?? <CaseLine item={item} text={text} />}
        </Pressable>
        {canUndo ? (
          <TakeBack title={spokenTitle(item)} onPress={() => onToggle(item)} />
        ) : (
          due && <DuePill {...due} />
        )}
      </View>
    </View>
  )
}
