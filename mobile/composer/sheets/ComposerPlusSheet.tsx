import { useState } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { joinClasses } from "../../theme/joinClasses"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { ComposerSheetScrollView } from "../../theme/overlays/ComposerSheetScrollView"
import { useAfterSheet } from "../../theme/overlays/useAfterSheet"
import { AppText, RowText } from "../../theme/text/AppText"
import { type ComposerPlusSheetContext, type PlusSheetOption, plusSheetSections } from "./plusSheetSections"

/** How a case-free conversation is called. */
const NO_CASE = "对话"

interface TileProps {
  readonly symbol: SymbolName
  readonly label: string
  readonly onPress: () => void
}

const Tile = ({ label, onPress, symbol }: TileProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={label}
    onPress={onPress}
    className="min-h-19 flex-1 items-center justify-center gap-2 rounded-2xl bg-card py-3 active:bg-subtle"
  >
    <SymbolView name={symbol} size={22} tintColorClassName="accent-icon" />
    <AppText className="text-sm">{label}</AppText>
  </Pressable>
)

interface OptionRowProps extends TileProps {
  readonly value?: string | undefined
  readonly disabled?: boolean
  readonly isFirst: boolean
}

const OptionRow = ({ disabled = false, isFirst, label, onPress, symbol, value }: OptionRowProps) => (
  <Pressable
    accessibilityRole={disabled ? "none" : "button"}
    accessibilityLabel={value === undefined ? label : `${label}，${value}`}
    disabled={disabled}
    onPress={onPress}
    className={joinClasses(
      "min-h-14 flex-row items-center gap-3 px-3 py-2 active:bg-subtle",
      !isFirst && "border-t border-border-subtle",
      disabled && "opacity-60"
    )}
  >
    <SymbolView name={symbol} size={18} tintColorClassName="accent-icon" />
    <AppText className="shrink-0 grow text-base">{label}</AppText>
    {value !== undefined && (
      <RowText className="min-w-0 shrink text-right text-sm text-foreground-muted">{value}</RowText>
    )}
    {!disabled && <SymbolView name="chevron.right" size={12} tintColorClassName="accent-icon-subtle" />}
  </Pressable>
)

export interface ComposerPlusSheetProps {
  readonly visible: boolean
  readonly context: ComposerPlusSheetContext
  readonly capabilities: Parameters<typeof plusSheetSections>[1]
  readonly projectLabel?: string | undefined
  readonly environmentLabel?: string | undefined
  /** `refocus`: whether the message field takes the keyboard back. */
  readonly onClose: (how?: { readonly refocus: boolean }) => void
  readonly onPickCamera?: () => void
  readonly onPickPhotos?: () => void
  readonly onPickFiles?: () => void
  readonly onSelectProject?: () => void
  readonly onSelectEnvironment?: () => void
  readonly onInsertCommands?: () => void
}

/** What can be added to a message, and where it goes. */
export function ComposerPlusSheet({
  capabilities,
  context,
  environmentLabel,
  onClose,
  onInsertCommands,
  onPickCamera,
  onPickFiles,
  onPickPhotos,
  onSelectEnvironment,
  onSelectProject,
  projectLabel = NO_CASE,
  visible
}: ComposerPlusSheetProps) {
  const [opensPicker, setOpensPicker] = useState(false)
  const { begin, closeAnd } = useAfterSheet(onClose)
  const { options, showAttachmentGrid } = plusSheetSections(context, capabilities)

  const pick = (open: (() => void) | undefined) => () => {
    setOpensPicker(true)
    closeAnd(open, { refocus: false })
  }
  const choose = (act: (() => void) | undefined) => () => {
    act?.()
    closeAnd(undefined, { refocus: true })
  }
  const rows = {
    project: {
      symbol: "folder",
      label: "案件",
      value: projectLabel,
      disabled: context.kind === "thread",
      onPress: choose(onSelectProject)
    },
    environment: {
      symbol: "desktopcomputer",
      label: "电脑",
      value: environmentLabel,
      onPress: choose(onSelectEnvironment)
    },
    commands: { symbol: "bolt.circle", label: "快捷指令", onPress: choose(onInsertCommands) }
  } as const satisfies Record<PlusSheetOption, Omit<OptionRowProps, "isFirst">>

  return (
    <ComposerBottomSheet
      visible={visible}
      title="添加到会话"
      instantDismiss={opensPicker}
      onClose={() => closeAnd()}
      onDismissed={() => {
        setOpensPicker(false)
        begin()
      }}
    >
      <ComposerSheetScrollView className="shrink grow-0 pt-3">
        {showAttachmentGrid && (
          <View className="mb-3 flex-row gap-2">
            <Tile symbol="camera" label="拍照" onPress={pick(onPickCamera)} />
            <Tile symbol="photo" label="照片" onPress={pick(onPickPhotos)} />
            <Tile symbol="doc.text" label="文件" onPress={pick(onPickFiles)} />
          </View>
        )}
        <View className="overflow-hidden rounded-2xl bg-card">
          {options.map((option, index) => (
            <OptionRow key={option} {...rows[option]} isFirst={index === 0} />
          ))}
        </View>
      </ComposerSheetScrollView>
    </ComposerBottomSheet>
  )
}
