import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import type { SymbolName } from "../../../theme/icons/symbolIcons"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { ComposerBottomSheet } from "../../../theme/overlays/ComposerBottomSheet"
import { ComposerSheetScrollView } from "../../../theme/overlays/ComposerSheetScrollView"
import { useAfterSheet } from "../../../theme/overlays/useAfterSheet"
import { AppText } from "../../../theme/text/AppText"
import { LinkRow } from "../../../theme/views/rows/LinkRow"
import { RowGroup } from "../../../theme/views/rows/RowGroup"

interface ChatSetting {
  readonly id: string
  readonly title: string
  readonly image: SymbolName
  readonly subtitle?: string | undefined
  /** The present choice, shown beside the title. */
  readonly value?: string | undefined
  readonly disabled?: boolean | undefined
  readonly isDestructive?: boolean | undefined
  /** Runs when the sheet has gone, so that it may open something else. */
  readonly onPress: () => void
}

interface ChatSettingsSheetProps {
  readonly visible: boolean
  readonly onClose: () => void
  readonly rows: ReadonlyArray<ChatSetting>
  /** Shown between the rows and the buttons. */
  readonly children?: ReactNode
  /** Shown side by side at the foot of the sheet. */
  readonly buttons: ReadonlyArray<ChatSetting>
  readonly note?: string | undefined
}

function FootButton({ image, isDestructive = false, onPress, title }: ChatSetting) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className="min-h-14 flex-1 items-center justify-center gap-1 rounded-[24px] border-continuous bg-card py-2 active:bg-subtle"
    >
      <SymbolView
        name={image}
        size={18}
        tintColorClassName={isDestructive ? "accent-danger-foreground" : "accent-icon"}
      />
      <AppText className={joinClasses("text-sm", isDestructive && "text-danger-foreground")}>{title}</AppText>
    </Pressable>
  )
}

/** What can be done with a conversation. */
export function ChatSettingsSheet(props: ChatSettingsSheetProps) {
  const { buttons, children, note, onClose, rows, visible } = props
  const { begin, closeAnd } = useAfterSheet(onClose)
  return (
    <ComposerBottomSheet
      title="会话设置"
      titleAlign="leading"
      visible={visible}
      onClose={() => closeAnd()}
      onDismissed={begin}
    >
      <ComposerSheetScrollView className="shrink grow-0">
        <RowGroup className="mt-3 mb-2">
          {rows.map((row) => (
            <LinkRow
              key={row.id}
              icon={row.image}
              label={row.title}
              description={row.subtitle}
              value={row.value}
              disabled={row.disabled}
              onPress={() => closeAnd(row.onPress)}
            />
          ))}
        </RowGroup>
        {children}
        {buttons.length > 0 && (
          <View className="mb-2 flex-row gap-2">
            {buttons.map((button) => (
              <FootButton key={button.id} {...button} onPress={() => closeAnd(button.onPress)} />
            ))}
          </View>
        )}
        {note !== undefined && (
          <AppText className="px-4 pb-2 text-center text-xs text-foreground-muted">{note}</AppText>
        )}
      </ComposerSheetScrollView>
    </ComposerBottomSheet>
  )
}
