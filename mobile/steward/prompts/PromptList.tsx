import { Pressable, View } from "react-native"
import { type StewardColor, useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { StewardText } from "../look/StewardText"
import { ChipRow } from "../pages/ChipRow"
import { PRACTICE_CATEGORIES, type PracticeCategory, type PracticePrompt, promptsOf } from "./practicePrompts"

const TONES = {
  ok: ["okSoft", "ok"],
  danger: ["dangerSoft", "danger"],
  signal: ["signalSoft", "signal"]
} as const satisfies Readonly<
  Record<PracticePrompt["badgeTone"], readonly [fill: StewardColor, text: StewardColor]>
>

interface PromptCardProps {
  readonly prompt: PracticePrompt
  readonly onPress: () => void
}

function PromptCard({ onPress, prompt }: PromptCardProps) {
  const palette = useStewardPalette()
  const { badge, badgeTone, category, preview, title } = prompt
  const [fill, text] = TONES[badgeTone]
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={title}
      accessibilityHint={preview}
      onPress={onPress}
      className="gap-1 px-4 pt-3 pb-3.5 active:opacity-70"
      style={{ borderRadius: VESKORA_RADIUS["3xl"], backgroundColor: palette.modalInset }}
    >
      <View className="mb-1 flex-row items-center justify-between gap-3">
        <View className="rounded-full px-2.5 py-0.5" style={{ backgroundColor: palette[fill] }}>
          <StewardText size={12} weight="semibold" color={text}>
            {badge}
          </StewardText>
        </View>
        <StewardText size={12} color="fgMuted">
          {category}
        </StewardText>
      </View>
      <StewardText size={15} weight="semibold">
        {title}
      </StewardText>
      <StewardText size={12.5} color="fgSecondary">
        {preview}
      </StewardText>
    </Pressable>
  )
}

interface PromptListProps {
  readonly category: PracticeCategory
  readonly onSelectCategory: (category: PracticeCategory) => void
  readonly onOpen: (prompt: PracticePrompt) => void
}

export function PromptList({ category, onOpen, onSelectCategory }: PromptListProps) {
  return (
    <View className="gap-2.5">
      <ChipRow
        label="执业场景"
        values={PRACTICE_CATEGORIES}
        selected={category}
        margin={20}
        onSelect={onSelectCategory}
      />
      {promptsOf(category).map((prompt) => (
        <PromptCard key={prompt.id} prompt={prompt} onPress={() => onOpen(prompt)} />
      ))}
    </View>
  )
}
