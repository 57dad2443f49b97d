import type { ComponentProps, ReactNode } from "react"
import { Keyboard, Pressable, ScrollView, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { Backdrop } from "../../theme/overlays/Backdrop"
import { ModalWindow } from "../../theme/overlays/ModalWindow"
import { wayBack } from "../../theme/presses/pressGuard"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { Button } from "../../theme/views/Button"
import { ROW_LINE } from "../../theme/views/rows/RowGroup"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../../theme/views/useWindowHeight"
import { StewardText } from "../look/StewardText"

const MARGIN = 10
/** The sheet's largest height, as a fraction of the window's. Some of the screen behind it stays visible. */
const LARGEST_PART = 0.8
const SMALLEST_HEIGHT = 160
/** In a lower sheet the header scrolls too, because it would leave no room for the rest. */
const COMPACT_HEIGHT = 340

interface SheetHeaderProps {
  readonly title: string
  readonly subtitle?: string | undefined
  /** Shown before the title. */
  readonly leading?: ReactNode
  /** For a page of the sheet: goes back to the page before it. */
  readonly onBack?: (() => void) | undefined
  /** The label of the close button, and of the dimmed screen behind the sheet, which closes it too. */
  readonly closeLabel: string
  readonly onClose: () => void
}

function SheetHeader({ closeLabel, leading, onBack, onClose, subtitle, title }: SheetHeaderProps) {
  const palette = useStewardPalette()
  const titles = (
    <View className="min-w-0 flex-1 gap-0.5">
      <StewardText accessibilityRole="header" size={17} weight="semibold" numberOfLines={1}>
        {title}
      </StewardText>
      {subtitle !== undefined && (
        <StewardText size={12.5} color="fgMuted" numberOfLines={2}>
          {subtitle}
        </StewardText>
      )}
    </View>
  )
  return (
    <View className="min-h-11 flex-row items-center gap-3 px-5 pt-4 pb-3">
      {leading}
      {onBack ? (
        <Pressable
          ref={wayBack}
          accessibilityRole="button"
          accessibilityLabel={`返回，${title}`}
          onPress={onBack}
          className="-my-1 -ml-1.5 min-h-11 min-w-0 flex-1 flex-row items-center gap-2 active:opacity-60"
        >
          <SymbolView name="chevron.left" size={17} tintColor={palette.fgPrimary} />
          {titles}
        </Pressable>
      ) : (
        titles
      )}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={closeLabel}
        hitSlop={5}
        onPress={onClose}
        className="h-[34px] w-[34px] items-center justify-center rounded-full active:opacity-60"
        style={{ backgroundColor: palette.modalCloseBg }}
      >
        <SymbolView name="xmark" size={13} tintColor={palette.fgSecondary} />
      </Pressable>
    </View>
  )
}

interface StewardSheetProps extends SheetHeaderProps {
  /** Stays below what scrolls. */
  readonly footer?: ReactNode
  readonly children: ReactNode
}

/** A card that floats over the steward's screen, for as long as it is mounted. */
export function StewardSheet({ children, footer, ...header }: StewardSheetProps) {
  const palette = useStewardPalette()
  const insets = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const windowHeight = useWindowHeight()
  const isTyping = keyboardHeight > 0
  const bottom = isTyping ? MARGIN : Math.max(insets.bottom, 16) + MARGIN
  const room = windowHeight - keyboardHeight - bottom - MARGIN
  const maxHeight = Math.max(SMALLEST_HEIGHT, Math.min(Math.round(LARGEST_PART * windowHeight), room))
  const isCompact = maxHeight < COMPACT_HEIGHT
  return (
    <ModalWindow onBack={header.onBack ?? header.onClose} className="justify-end bg-transparent">
      <View pointerEvents="none" style={[StyleSheet.absoluteFill, { backgroundColor: palette.modalMask }]} />
      <View
        accessibilityViewIsModal
        className="z-10 w-full max-w-[640px] shrink self-center"
        style={{ maxHeight: maxHeight + bottom, paddingHorizontal: MARGIN, paddingBottom: bottom }}
      >
        <View
          className="min-h-0 shrink overflow-hidden"
          style={{
            borderRadius: VESKORA_RADIUS.modal,
            borderWidth: 1,
            borderColor: palette.modalBorder,
            backgroundColor: palette.modalBg,
            boxShadow: palette.dark ? "0 18px 50px rgba(0,0,0,0.5)" : "0 18px 50px rgba(15,23,42,0.18)"
          }}
        >
          {!isCompact && <SheetHeader {...header} />}
          {/* The key makes each page of the sheet start at its top. */}
          <ScrollView
            key={header.title}
            className="min-h-0 shrink grow-0"
            keyboardShouldPersistTaps="handled"
            showsVerticalScrollIndicator={false}
          >
            {isCompact && <SheetHeader {...header} />}
            <View className="px-5 pb-5">{children}</View>
            {isCompact && footer}
          </ScrollView>
          {!isCompact && footer}
        </View>
      </View>
      <Backdrop
        label={header.closeLabel}
        onPress={() => (isTyping ? Keyboard.dismiss() : header.onClose())}
      />
    </ModalWindow>
  )
}

/** The main button at the foot of a sheet. */
export function SheetButton(button: Pick<ComponentProps<typeof Button>, "disabled" | "label" | "onPress">) {
  return (
    <View className={`px-5 pt-3 pb-4 ${ROW_LINE}`}>
      <Button className="min-h-12" {...button} />
    </View>
  )
}
