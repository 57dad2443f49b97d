import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { KindBadge } from "../../cases/KindBadge"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { SpokenAlert } from "../../theme/views/SpokenAlert"
import type { ChosenCase } from "./captureForms"

// What both sheets are made of.

export function SheetLabel({ children }: { readonly children: string }) {
  return (
    <AppText accessibilityRole="header" className="mt-2 px-1 font-orvel-semibold text-sm">
      {children}
    </AppText>
  )
}

export function SheetError({ message }: { readonly message: string | null }) {
  return message === null ? null : (
    <AppText accessibilityRole="alert" className="px-1 text-sm text-danger-foreground">
      {message}
      <SpokenAlert text={message} />
    </AppText>
  )
}

const ROW = "min-h-14 flex-row items-center gap-3 px-4 py-2"

interface RowProps {
  readonly label: string
  readonly isFirst?: boolean | undefined
  /** At the right end: a field, or a switch. */
  readonly children: ReactNode
}

/** A row that holds what it asks for. */
export function SheetRow({ children, isFirst = false, label }: RowProps) {
  return (
    <View className={joinClasses(ROW, !isFirst && "border-t border-border-subtle")}>
      <AppText className="min-w-11 text-base text-foreground-muted">{label}</AppText>
      {children}
    </View>
  )
}

interface ChoiceRowProps extends Omit<RowProps, "children"> {
  readonly value: string
  /** Nothing was chosen yet. */
  readonly isBlank?: boolean | undefined
  readonly badge?: string | undefined
  /** Whether that from which to choose stands below the row. Left out, it opens elsewhere. */
  readonly isOpen?: boolean | undefined
  readonly onPress: () => void
}

/** A row that leads to a choice. */
export function ChoiceRow({
  badge,
  isBlank = false,
  isFirst = false,
  isOpen,
  label,
  onPress,
  value
}: ChoiceRowProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${label}，${value}`}
      {...(isOpen !== undefined && { "aria-expanded": isOpen })}
      onPress={onPress}
      className={joinClasses(ROW, "active:bg-subtle", !isFirst && "border-t border-border-subtle")}
    >
      <AppText className="min-w-11 text-base text-foreground-muted">{label}</AppText>
      {badge && <KindBadge label={badge} />}
      <AppText
        numberOfLines={2}
        className={joinClasses("min-w-0 flex-1 text-base", isBlank && "text-foreground-muted")}
      >
        {value}
      </AppText>
      <SymbolView
        name={isOpen === undefined ? "chevron.right" : isOpen ? "chevron.up" : "chevron.down"}
        size={13}
        tintColorClassName="accent-icon-subtle"
      />
    </Pressable>
  )
}

export function CaseRow({
  chosen,
  isFirst,
  label,
  none,
  onPress
}: {
  readonly chosen: ChosenCase | null
  readonly label: string
  /** What stands there without a case. */
  readonly none: string
  readonly isFirst?: boolean
  readonly onPress: () => void
}) {
  return (
    <ChoiceRow
      label={label}
      badge={chosen?.badge ?? undefined}
      value={chosen?.title ?? none}
      isBlank={chosen === null}
      isFirst={isFirst}
      onPress={onPress}
    />
  )
}
