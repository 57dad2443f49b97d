import { Pressable, ScrollView, View } from "react-native"
import type { ComposerControl } from "../../composer/toolbar/ComposerControls"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { GivesWay } from "../../theme/views/GivesWay"
import { COMPOSER_MODES, composerModeByKey, type ComposerModeKey } from "./composerModes"

/** Example questions for scenes of a lawyer's day, such as drafting a document. */
export function HomePromptStrip({
  mode,
  onEnterMode,
  onPickExample
}: {
  readonly mode: ComposerModeKey | null
  /** Null for the choice of all scenes. */
  readonly onEnterMode: (mode: ComposerModeKey | null) => void
  readonly onPickExample: (text: string) => void
}) {
  const chosen = composerModeByKey(mode)
  if (chosen !== null) {
    return (
      <ScrollView keyboardShouldPersistTaps="handled" className="min-h-0 grow-0" style={{ flexShrink: 1000 }}>
        <View className="flex-row items-center px-2">
          <AppText accessibilityRole="header" className="flex-1 text-xs text-foreground-muted">
            {`${chosen.name} · 示例`}
          </AppText>
          <Pressable
            accessibilityRole="button"
            onPress={() => onEnterMode(null)}
            className="min-h-11 flex-row items-center gap-1 active:opacity-60"
          >
            <SymbolView name="chevron.left" size={11} tintColorClassName="accent-icon-muted" />
            <AppText className="text-xs text-foreground-muted">全部场景</AppText>
          </Pressable>
        </View>
        {chosen.examples.map((example) => (
          <Pressable
            key={example}
            accessibilityRole="button"
            accessibilityHint="填入输入框"
            onPress={() => onPickExample(example)}
            className="min-h-11 justify-center border-b border-separator px-2 py-2 active:bg-subtle"
          >
            <AppText className="text-sm text-foreground-secondary">{example}</AppText>
          </Pressable>
        ))}
      </ScrollView>
    )
  }
  return (
    <GivesWay>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        className="grow-0"
        contentContainerClassName="gap-2 pb-3"
      >
        {COMPOSER_MODES.map(({ icon, key, name }) => (
          <Pressable
            key={key}
            accessibilityRole="button"
            onPress={() => onEnterMode(key)}
            className="min-h-11 flex-row items-center gap-1.5 rounded-full bg-subtle px-3.5 active:opacity-60"
          >
            <SymbolView name={icon} size={15} tintColorClassName="accent-icon-muted" />
            <AppText className="text-sm">{name}</AppText>
          </Pressable>
        ))}
      </ScrollView>
    </GivesWay>
  )
}

/** In the composer, while a scene is chosen. */
export const sceneControl = (mode: ComposerModeKey, onExit: () => void): ComposerControl => {
  const { icon, name } = composerModeByKey(mode)!
  return { icon, word: name, accessibilityLabel: `退出${name}`, onPress: onExit, isRemovable: true }
}
