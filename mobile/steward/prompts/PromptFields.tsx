import { TextInput, View } from "react-native"
import { StewardText } from "../look/StewardText"
import { useSansFamily } from "../../theme/sans/useSansFamily"
import { useStewardPalette } from "../look/stewardPalette"
import { useStewardTextScale } from "../look/textScale"
import { VESKORA_RADIUS } from "../look/tokens"
import type { PracticePromptSlot } from "./practicePrompts"
import type { SlotValues } from "./practiceTemplate"

interface FieldProps {
  readonly slot: PracticePromptSlot
  readonly value: string
  readonly isFirst: boolean
  readonly onChange: (text: string) => void
}

function Field({ isFirst, onChange, slot, value }: FieldProps) {
  const palette = useStewardPalette()
  const { inputFontSize } = useStewardTextScale()
  const fontFamily = useSansFamily()
  return (
    <View
      className="min-h-12 flex-row items-center gap-4"
      style={!isFirst && { borderTopWidth: 1, borderColor: palette.borderHairline }}
    >
      <StewardText size={14} color="fgSecondary" style={{ flexShrink: 0 }}>
        {slot.label}
      </StewardText>
      <TextInput
        accessibilityLabel={slot.label}
        value={value}
        onChangeText={onChange}
        placeholder={slot.defaultValue}
        placeholderTextColor={palette.fgMuted}
        className="-mr-2 min-h-11 min-w-0 flex-1 px-2 font-sans"
        style={{ textAlign: "right", color: palette.fgPrimary, fontSize: inputFontSize, fontFamily }}
      />
    </View>
  )
}

interface PromptFieldsProps {
  readonly slots: ReadonlyArray<PracticePromptSlot>
  readonly values: SlotValues
  /** As it will be sent. */
  readonly text: string
  readonly onChange: (key: string, text: string) => void
}

/** The few words that a template needs, and what comes of them. */
export function PromptFields({ onChange, slots, text, values }: PromptFieldsProps) {
  const palette = useStewardPalette()
  return (
    <View className="gap-3">
      <View
        className="px-4"
        style={{ borderRadius: VESKORA_RADIUS["3xl"], backgroundColor: palette.modalInset }}
      >
        {slots.map((slot, index) => (
          <Field
            key={slot.key}
            slot={slot}
            value={values.get(slot.key) ?? ""}
            isFirst={index === 0}
            onChange={(value) => onChange(slot.key, value)}
          />
        ))}
      </View>
      <View
        className="gap-1.5 px-4 py-3.5"
        style={{
          borderRadius: VESKORA_RADIUS["3xl"],
          borderWidth: 1,
          borderColor: palette.paperBorder,
          backgroundColor: palette.paperBg
        }}
      >
        <StewardText size={12} weight="medium" color="fgMuted">
          将发送给律师助理
        </StewardText>
        <StewardText size={15}>{text}</StewardText>
      </View>
    </View>
  )
}
