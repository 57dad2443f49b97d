import { Fragment, type ReactNode, useState } from "react"
import { Pressable, View } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { ComposerSheetScrollView } from "../../theme/overlays/ComposerSheetScrollView"
import { useAfterSheet } from "../../theme/overlays/useAfterSheet"
import { AppText } from "../../theme/text/AppText"
import { LinkRow } from "../../theme/views/rows/LinkRow"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { ValueRow } from "../../theme/views/rows/ValueRow"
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
    className="min-h-19 flex-1 items-center justify-center gap-2 rounded-[24px] border-continuous bg-card py-3 active:bg-subtle"
  >
    <SymbolView name={symbol} size={22} tintColorClassName="accent-icon" />
    <AppText className="text-sm">{label}</AppText>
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
  const rows: Readonly<Record<PlusSheetOption, ReactNode>> = {
    project:
      // A conversation stays in its case.
      context.kind === "thread" ? (
        <ValueRow icon="folder" label="案件">
          {projectLabel}
        </ValueRow>
      ) : (
        <LinkRow icon="folder" label="案件" value={projectLabel} onPress={choose(onSelectProject)} />
      ),
    environment: (
      <LinkRow
        icon="desktopcomputer"
        label="电脑"
        value={environmentLabel}
        onPress={choose(onSelectEnvironment)}
      />
    ),
    commands: <LinkRow icon="bolt.circle" label="快捷指令" onPress={choose(onInsertCommands)} />
  }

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
        {options.length > 0 && (
          <RowGroup>
            {options.map((option) => (
              <Fragment key={option}>{rows[option]}</Fragment>
            ))}
          </RowGroup>
        )}
      </ComposerSheetScrollView>
    </ComposerBottomSheet>
  )
}
