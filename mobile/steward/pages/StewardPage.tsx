import type { ReactNode } from "react"
import { ScrollView } from "react-native"
import { DecidingView } from "../../theme/presses/DecidingView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { READING_WIDTH } from "../../theme/views/Screen"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { refreshSteward } from "../desk/deskPresses"
import type { StewardDesk } from "../desk/stewardDesk"
import { useStewardRoom } from "../desk/useStewardRoom"

/** The props of every page except the conversation. A page reads everything else from the desk. */
export interface StewardPageProps {
  readonly desk: StewardDesk
}

interface StewardPageViewProps extends StewardPageProps {
  /** Refreshes what the page shows besides the steward's own answer. */
  readonly onRefresh?: () => Promise<unknown>
  readonly children: ReactNode
}

/** Cards one below the other. The header and the composer float over them. */
export function StewardPage({ children, desk, onRefresh }: StewardPageViewProps) {
  const { bottomClearance, topPadding } = useStewardRoom(desk)
  const { signal } = useStewardPalette()
  const refreshControl = usePullToRefresh(() => Promise.all([refreshSteward(desk), onRefresh?.()]), {
    color: signal,
    top: topPadding
  })
  return (
    <ScrollView
      className="min-h-0 flex-1"
      showsVerticalScrollIndicator={false}
      refreshControl={refreshControl}
      contentContainerStyle={{ paddingTop: topPadding, paddingBottom: bottomClearance + 8 }}
    >
      {/* A new card takes no press that was going to whatever was there before, such as a day of the week. */}
      <DecidingView className={`${READING_WIDTH} gap-2.5 px-[15px]`}>{children}</DecidingView>
    </ScrollView>
  )
}
