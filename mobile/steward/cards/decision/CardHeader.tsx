import { Pressable, View } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import { cardSymbol } from "../../rules/cardSymbol"
import type { AssistantCardViewModel } from "../../rules/cardView"
import { toneColors } from "../parts/toneColors"

function KindBadge({ view }: { readonly view: AssistantCardViewModel }) {
  const palette = useStewardPalette()
  const [fill, text] = toneColors(view.badgeTone)
  return (
    <View
      className="shrink-0 flex-row items-center gap-1.5"
      style={{
        paddingHorizontal: 9,
        paddingVertical: 4,
        borderRadius: VESKORA_RADIUS.pill,
        backgroundColor: palette[fill]
      }}
    >
      <SymbolView name={cardSymbol(view.kind)} size={13} tintColor={palette[text]} />
      <StewardText size={12} weight="semibold" color={text}>
        {view.kindTitle}
      </StewardText>
    </View>
  )
}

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
      <StewardText size={12.5} color="fgMuted" style={{ flexShrink: 1 }}>
        {view.projectTitle}
      </StewardText>
    </View>
  )
}

interface CardHeaderProps {
  readonly view: AssistantCardViewModel
  /** Absent where only one case is shown anyway. */
  readonly onFocusProject?: ((projectId: string, projectTitle: string) => void) | undefined
}

/** What the steward wants to do, and for which case. */
export function CardHeader({ onFocusProject, view }: CardHeaderProps) {
  const { headerNote, projectId, projectTitle } = view
  return (
    <View className="min-h-11 flex-row items-center justify-between gap-3">
      <KindBadge view={view} />
      {projectTitle !== null && projectId !== null && onFocusProject && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`案件：${projectTitle}`}
          onPress={() => onFocusProject(projectId, projectTitle)}
          className="min-h-11 min-w-11 shrink justify-center active:opacity-60"
        >
          <CaseName view={view} />
        </Pressable>
      )}
      {projectTitle !== null && !(projectId !== null && onFocusProject) && <CaseName view={view} />}
      {headerNote !== null && (
        <StewardText size={12.5} color="fgMuted" style={{ flexShrink: 1 }}>
          {headerNote}
        </StewardText>
      )}
    </View>
  )
}
