import { type ComponentRef, type Ref } from "react"
import { Pressable, TextInput, View } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useAfterTyping } from "../../../theme/presses/useAfterTyping"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { useStewardTextScale } from "../../look/textScale"

export type AskInput = ComponentRef<typeof TextInput>

interface AskTextFieldProps {
  readonly ref: Ref<AskInput>
  readonly value: string
  readonly placeholder: string
  readonly disabled: boolean
  /** True if another question follows this one. */
  readonly leadsOn: boolean
  readonly onChange: (text: string) => void
  readonly onSend: () => void
  readonly onFocusChange: (focused: boolean) => void
  /** The field has moved on the screen, because something above it appeared or went away. */
  readonly onMove: () => void
}

/** The text field for an answer in the lawyer's own words. */
export function AskTextField(props: AskTextFieldProps) {
  const { disabled, leadsOn, onChange, onFocusChange, onMove, placeholder, ref, value } = props
  const send = useAfterTyping(props.onSend)
  const palette = useStewardPalette()
  const { inputFontSize } = useStewardTextScale()
  const canSend = !disabled && value.trim() !== ""
  return (
    <View onLayout={onMove} className="flex-row items-center gap-2">
      <TextInput
        ref={ref}
        accessibilityLabel={placeholder}
        value={value}
        onChangeText={onChange}
        editable={!disabled}
        placeholder={placeholder}
        placeholderTextColor={palette.fgMuted}
        returnKeyType="send"
        // On a phone that lies on its side, Android would cover the question with a field of its own.
        disableFullscreenUI
        onSubmitEditing={send}
        onFocus={() => onFocusChange(true)}
        onBlur={() => onFocusChange(false)}
        className="min-h-11 min-w-0 flex-1 font-sans"
        style={{
          paddingHorizontal: 16,
          paddingVertical: 8,
          borderRadius: VESKORA_RADIUS.pill,
          borderWidth: 1,
          borderColor: palette.borderHairline,
          backgroundColor: palette.glassBgStrong,
          color: palette.fgPrimary,
          fontSize: inputFontSize
        }}
      />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={leadsOn ? "下一题" : "发送"}
        disabled={!canSend}
        onPress={send}
        className="h-11 w-11 items-center justify-center rounded-full active:opacity-70"
        style={{ backgroundColor: canSend ? palette.inkAccent : palette.cardBtnBg }}
      >
        <SymbolView
          name={leadsOn ? "arrow.right" : "arrow.up"}
          size={18}
          tintColor={canSend ? palette.inkAccentFg : palette.fgMuted}
        />
      </Pressable>
    </View>
  )
}
