import { useNavigation } from "@react-navigation/native"
import { Pressable, View } from "react-native"
import { STEWARD_BUTTON } from "../../frame/mainTabs"
import { GLASS_TAB_BAR } from "../../frame/shellLayout"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import { ASSISTANT_BADGE_REFRESH_MS, useAssistant } from "../data/useAssistant"
import { useStewardPalette } from "../look/stewardPalette"
import { scopeAssistantSnapshot } from "../rules/assistantSummary"
import { STEWARD_AVATAR_IN_BUTTON, StewardAvatar, stewardButtonRing } from "./StewardAvatar"
import { StewardBadge } from "./StewardBadge"

export interface CaseStewardProps {
  /** False while the screen is not seen: then the steward is not asked. */
  readonly active: boolean
  /** The computer that has the case. */
  readonly environmentId: string
  readonly projectId: string
  readonly projectTitle: string
}

/** Leads from a case to its steward, and says how much waits there. */
export function CaseStewardCircle({
  active,
  size = GLASS_TAB_BAR.height,
  ...place
}: CaseStewardProps & { readonly size?: number }) {
  const { environmentId, projectId } = place
  const navigation = useNavigation()
  const { dark } = useStewardPalette()
  const { snapshot } = useAssistant({ active, environmentId, intervalMs: ASSISTANT_BADGE_REFRESH_MS })
  const { doing, waiting } = snapshot
    ? scopeAssistantSnapshot(snapshot, projectId)
    : { doing: [], waiting: [] }
  const label = STEWARD_BUTTON.accessibilityLabel
  return (
    <View>
      <GlassSurface style={{ width: size, height: size, borderRadius: size / 2 }}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={waiting.length > 0 ? `${label}，${waiting.length} 件等你点头` : label}
          testID="case-steward"
          onPress={() => navigation.navigate("Steward", place)}
          className="flex-1 items-center justify-center active:opacity-70"
        >
          <StewardAvatar
            size={STEWARD_AVATAR_IN_BUTTON}
            avatarUrl={snapshot?.avatarDataUrl}
            active={doing.length > 0}
            ring={stewardButtonRing(dark)}
          />
        </Pressable>
      </GlassSurface>
      <StewardBadge count={waiting.length} top={3} right={1} />
    </View>
  )
}
