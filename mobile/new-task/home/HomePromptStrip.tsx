import { Pressable, ScrollView, View } from "react-native"
import Animated from "react-native-reanimated"
import type { ComposerControl } from "../../composer/toolbar/ComposerControls"
import { outOfReach } from "../../platform/screen/outOfReach"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { useReduceMotion } from "../../theme/useReduceMotion"
import { Card } from "../../theme/views/Card"
import { GivesWay } from "../../theme/views/GivesWay"
import { ROW_LINE, Rows } from "../../theme/views/rows/RowGroup"
import { COMPOSER_MODES, composerModeByKey, type ComposerModeKey } from "./composerModes"

/** The `flexShrink` of the scenes. In a low window they go before the line below the field does. */
const BEFORE_ALL_ELSE = 1_000_000

/** Example questions for scenes of a lawyer's day, such as drafting a document. */
export function HomePromptStrip({
  isOffered,
  mode,
  onEnterMode,
  onPickExample
}: {
  /** False while something is written. The scenes then keep their place, so that nothing above them moves. */
  readonly isOffered: boolean
  readonly mode: ComposerModeKey | null
  /** Called with the chosen scene. Null for the choice of all scenes. */
  readonly onEnterMode: (mode: ComposerModeKey | null) => void
  readonly onPickExample: (text: string) => void
}) {
  const isStill = useReduceMotion()
  const chosen = composerModeByKey(mode)
  if (chosen !== null) {
    if (!isOffered) return null
    return (
      <ScrollView
        keyboardShouldPersistTaps="handled"
        className="min-h-0 grow-0"
        style={{ flexShrink: BEFORE_ALL_ELSE }}
      >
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
        <Card role="group" accessibilityLabel={`${chosen.name}示例`} className="mb-3">
          <Rows>
            {chosen.examples.map((example) => (
              <Pressable
                key={example}
                accessibilityRole="button"
                accessibilityLabel={`填入${example}`}
                onPress={() => onPickExample(example)}
                className={`min-h-11 flex-row items-center gap-3 px-4 py-2 active:bg-subtle ${ROW_LINE}`}
              >
                <AppText className="min-w-0 flex-1 text-sm text-foreground-secondary">{example}</AppText>
                <SymbolView name="arrow.right" size={14} tintColorClassName="accent-icon-muted" />
              </Pressable>
            ))}
          </Rows>
        </Card>
      </ScrollView>
    )
  }
  return (
    <Animated.View
      {...outOfReach(!isOffered)}
      className="-mx-4 min-h-0"
      style={{
        flexShrink: BEFORE_ALL_ELSE,
        opacity: isOffered ? 1 : 0,
        transitionProperty: "opacity",
        transitionDuration: isStill ? 0 : 150
      }}
    >
      <GivesWay>
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          className="grow-0"
          contentContainerClassName="gap-2 px-4 pb-3"
        >
          {COMPOSER_MODES.map(({ icon, key, name }) => (
            <Pressable
              key={key}
              accessibilityRole="button"
              accessibilityLabel={`进入${name}场景`}
              onPress={() => onEnterMode(key)}
              className="min-h-11 flex-row items-center gap-1.5 rounded-full bg-subtle px-3.5 active:opacity-60"
            >
              <SymbolView name={icon} size={15} tintColorClassName="accent-icon-muted" />
              <AppText className="text-sm">{name}</AppText>
            </Pressable>
          ))}
        </ScrollView>
      </GivesWay>
    </Animated.View>
  )
}

/** The control in the composer that names the chosen scene, and leaves it. */
export const sceneControl = (mode: ComposerModeKey, onExit: () => void): ComposerControl => {
  const { icon, name } = composerModeByKey(mode)!
  return { icon, word: name, accessibilityLabel: `退出${name}`, onPress: onExit, isRemovable: true }
}
