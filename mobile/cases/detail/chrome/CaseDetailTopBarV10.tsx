import Animated from "react-native-reanimated"
import { PillButton } from "../../../frame/PillButton"
import { PlusMenu } from "../../../frame/PlusMenu"
import { FloatingBar } from "../../../frame/TopBar"
import { TopBarTail } from "../../../frame/TopBarTail"
import { GlassSurface } from "../../../theme/glass/GlassSurface"
import { useGoBack } from "../../../theme/navigation/useGoBack"
import { AppText } from "../../../theme/text/AppText"
import type { Case } from "../../data/useCase"
import { CaseStatusMenu } from "./CaseStatusMenu"

const ROUND = { borderRadius: 22 }

interface CaseTopBarProps {
  readonly of: Case
  readonly title: string
  /** Where the case is, if another one has the same name: its computer, or its folder there. Null otherwise. */
  readonly computer: string | null
  /** True if the page is scrolled under the bar. */
  readonly isScrolled: boolean
  /** True if the title on the page has left the screen. */
  readonly showTitle: boolean
  readonly onSearch: () => void
}

/** Floats over the page of a case. */
export function CaseDetailTopBarV10(props: CaseTopBarProps) {
  const { computer, isScrolled, of, onSearch, showTitle, title } = props
  const goBack = useGoBack("cases")
  return (
    <FloatingBar tail={<TopBarTail isScrolled={isScrolled} />}>
      <GlassSurface style={ROUND}>
        <PillButton accessibilityLabel="返回案件列表" icon="chevron.left" onPress={goBack} />
      </GlassSurface>
      <Animated.View
        pointerEvents="none"
        className="min-w-0 flex-1"
        aria-hidden={!showTitle}
        style={{
          flex: 1,
          minWidth: 0,
          opacity: showTitle ? 1 : 0,
          transform: [{ translateY: showTitle ? 0 : 6 }],
          transitionProperty: ["opacity", "transform"],
          transitionDuration: 180
        }}
      >
        <AppText numberOfLines={1} className="text-center font-orvel-bold text-base">
          {title}
        </AppText>
        {computer !== null && (
          <AppText numberOfLines={1} className="text-center text-2xs text-foreground-muted">
            {computer}
          </AppText>
        )}
      </Animated.View>
      <GlassSurface className="flex-row" style={ROUND}>
        <PillButton accessibilityLabel="搜索材料" icon="magnifyingglass" onPress={onSearch} />
        <PlusMenu context={{ ...of.ref, projectTitle: of.project?.title ?? null }} />
        <CaseStatusMenu conversations={of.conversations} caseRef={of.ref}>
          <PillButton accessibilityLabel="更多" icon="ellipsis" />
        </CaseStatusMenu>
      </GlassSurface>
    </FloatingBar>
  )
}
