import { useAtomValue } from "@effect/atom-react/Hooks"
import { useState, type ReactNode } from "react"
import { ScrollView, View } from "react-native"
import { updateMobilePreferencesAtom } from "../../persistence/preferences/preferencesState"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useAppearancePreferences } from "../appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE, MAX_BASE_FONT_SIZE, MIN_BASE_FONT_SIZE } from "../appearance/fontScale"
import { MOBILE_THEME_OPTIONS } from "../colours/themeChoice"
import { AppText } from "../text/AppText"
import { GalleryChoice } from "./GalleryChoice"
import type { GallerySection } from "./sections"

const MODES = [
  { id: "light", label: "浅色" },
  { id: "dark", label: "深色" },
  { id: "system", label: "跟随系统" }
] as const

const SIZES = [MIN_BASE_FONT_SIZE, DEFAULT_BASE_FONT_SIZE, MAX_BASE_FONT_SIZE].map((size) => ({
  id: size,
  label: `${size}`
}))

function ChoiceRow({ children }: { readonly children: ReactNode }) {
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerClassName="gap-4 px-2">
      {children}
    </ScrollView>
  )
}

const SAVING = { Initial: "", Success: "已保存", Failure: "没有保存" } as const

/** Says whether the chosen look has been saved. */
function SavingNote() {
  const saving = useAtomValue(updateMobilePreferencesAtom)
  return (
    <AppText accessibilityLiveRegion="polite" className="text-sm text-foreground-muted">
      {saving.waiting ? "正在保存…" : SAVING[saving._tag]}
    </AppText>
  )
}

/** Views in the look that is chosen at the top, which is kept as the user's own. */
export function GalleryScreen({ sections: all }: { readonly sections: ReadonlyArray<GallerySection> }) {
  const look = useAppearancePreferences()
  const insets = useSafeAreaInsets()
  const [shown, setShown] = useState(all[0]!.title)
  const sections = all.filter(({ title }) => title === shown)

  return (
    <View className="flex-1 bg-screen" style={{ paddingTop: insets.top }}>
      <View className="gap-1 border-b border-header-border bg-header py-2">
        <ChoiceRow>
          <GalleryChoice
            label="主题"
            options={MOBILE_THEME_OPTIONS}
            chosen={look.themeId}
            choose={look.setThemeIdForBothAppearances}
          />
        </ChoiceRow>
        <ChoiceRow>
          <GalleryChoice
            label="字号"
            options={SIZES}
            chosen={look.appearance.baseFontSize}
            choose={look.setBaseFontSize}
          />
          <GalleryChoice label="外观" options={MODES} chosen={look.themeMode} choose={look.setThemeMode} />
        </ChoiceRow>
        <ChoiceRow>
          <GalleryChoice
            label="组件"
            options={all.map(({ title }) => ({ id: title, label: title }))}
            chosen={shown}
            choose={setShown}
          />
        </ChoiceRow>
      </View>
      <ScrollView
        contentContainerClassName="gap-6 p-4"
        contentContainerStyle={{ paddingBottom: insets.bottom + 16 }}
      >
        {sections.map(({ title, Section }) => (
          <View key={title} className="gap-3">
            <View className="flex-row items-baseline justify-between">
              <AppText accessibilityRole="header" className="font-orvel-bold text-xl">
                {title}
              </AppText>
              <SavingNote />
            </View>
            <Section />
          </View>
        ))}
      </ScrollView>
    </View>
  )
}
