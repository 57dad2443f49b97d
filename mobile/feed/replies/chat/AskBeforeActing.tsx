import type { RuntimeMode } from "@quarnix/contracts/orchestration/turnInputs"
import { Pressable, View } from "react-native"
import { RUNTIME_MODE_CHOICES } from "../../../models/runtimeModes"
import { tick } from "../../../platform/screen/tick"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { RowGroup } from "../../../theme/views/rows/RowGroup"
import { ROW } from "../../../theme/views/rows/rowParts"

interface AskBeforeActingProps {
  readonly value: RuntimeMode
  readonly onChange: (mode: RuntimeMode) => void
}

const TITLE = "办事前要不要问我"

/** Lets the user choose how much the agent does without asking. The choice applies at once. */
export function AskBeforeActing({ onChange, value }: AskBeforeActingProps) {
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel={TITLE}>
      <RowGroup title={TITLE} className="mb-2">
        {RUNTIME_MODE_CHOICES.map(({ description, label, mode }) => (
          <Pressable
            key={mode}
            accessibilityRole="radio"
            accessibilityLabel={`${label}，${description}`}
            aria-checked={mode === value}
            onPress={() => {
              tick()
              onChange(mode)
            }}
            className={joinClasses(ROW, "active:bg-subtle")}
          >
            <View className="min-w-0 flex-1 gap-0.5">
              <AppText className="text-base">{label}</AppText>
              <AppText className="text-sm text-foreground-muted">{description}</AppText>
            </View>
            {mode === value && <SymbolView name="checkmark" size={18} tintColorClassName="accent-icon" />}
          </Pressable>
        ))}
      </RowGroup>
    </View>
  )
}
