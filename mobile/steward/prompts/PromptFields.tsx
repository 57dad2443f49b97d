import { View } from "react-native"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { AppTextInput } from "../../theme/text/AppTextInput"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { ROW_FIELD, ValueRow } from "../../theme/views/rows/ValueRow"
import { StewardText } from "../look/StewardText"
import type { PracticePromptSlot } from "./practicePrompts"
import type { SlotValues } from "./practiceTemplate"

interface PromptFieldsProps {
  readonly slots: ReadonlyArray<PracticePromptSlot>
  readonly values: SlotValues
  /** The text that will be sent. */
  readonly text: string
  readonly onChange: (key: string, text: string) => void
}

/** The fields for the blanks of a template, with a preview of the text. */
export function PromptFields({ onChange, slots, text, values }: PromptFieldsProps) {
  const palette = useStewardPalette()
  return (
    <View className="gap-3">
      <RowGroup>
        {slots.map(({ defaultValue, key, label }) => (
          <ValueRow key={key} label={label}>
            <AppTextInput
              accessibilityLabel={label}
              value={values.get(key) ?? ""}
              onChangeText={(value) => onChange(key, value)}
              placeholder={defaultValue}
              className={ROW_FIELD}
            />
          </ValueRow>
        ))}
      </RowGroup>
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
