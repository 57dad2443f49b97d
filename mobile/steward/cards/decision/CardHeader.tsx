import { Pressable, View } from "react-native"
import { useAppearancePreferences } from "../../../theme/appearance/appearance"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import { cardSymbol } from "../../rules/cardSymbol"
import type { AssistantCardViewModel } from "../../rules/cardView"
import { KindBadge } from "../parts/KindBadge"

/** The least width of the case's name, in letters. Where the badge leaves less, the name gets a line of its own. */
const LEAST_WIDTH = 7

/** One character says what kind of case it is. */
function CaseName({ view }: { readonly view: AssistantCardViewModel }) {
  const palette = useStewardPalette()
  return (
    <View className="min-w-0 shrink flex-row items-center gap-1.5">
      {view.caseBadge !== null && (
        <View
          style={{
            paddingHorizontal: 4,
            borderRadius: VESKORA_RADIUS.sm,
            backgroundColor: palette.cardBtnBg
          }}
        >
          <StewardText size={11} weight="semibold" color="fgSecondary">
            {view.caseBadge}
          </StewardText>
        </View>
      )}
      <StewardText size={12.5} color="fgMuted" numberOfLines={3} style={{ flexShrink: 1 }}>
        {view.projectTitle}
      </StewardText>
    </View>
  )
}

interface CardHeaderProps {
  readonly view: AssistantCardViewModel
  /** Absent on a screen that shows only one case. */
  readonly onFocusProject?: ((projectId: string, projectTitle: string) => void) | undefined
}

/** What the steward wants to do, and for which case. */
export function CardHeader({ onFocusProject, view }: CardHeaderProps) {
  const { headerNote, projectId, projectTitle } = view
  const { letterSize } = useAppearancePreferences()
  return (
    <View className="min-h-11 flex-row flex-wrap items-center justify-between gap-x-3 gap-y-1 py-1.5">
      <KindBadge label={view.kindTitle} tone={view.badgeTone} symbol={cardSymbol(view.kind)} />
      {projectTitle !== null && (
        <View className="flex-1 flex-row justify-end" style={{ minWidth: letterSize * LEAST_WIDTH }}>
          {projectId !== null && onFocusProject ? (
            <Pressable
              accessibilityRole="button"
              accessibilityLabel={`案件：${projectTitle}`}
              onPress={() => onFocusProject(projectId, projectTitle)}
              className="min-h-11 min-w-11 shrink justify-center active:opacity-60"
            >
              <CaseName view={view} />
            </Pressable>
          ) : (
            <CaseName view={view} />
          )}
        </View>
      )}
      {headerNote !== null && (
        <StewardText size={12.5} color="fgMuted" style={{ flexShrink: 1 }}>
          {headerNote}
        </StewardText>
      )}
    </View>
  )
}
