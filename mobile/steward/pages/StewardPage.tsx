import type { ReactNode } from "react"
import { ScrollView, View } from "react-native"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { READING_WIDTH } from "../../theme/views/Screen"
import { useStewardPalette } from "../look/stewardPalette"
import type { StewardPageProps } from "./stewardPageProps"

interface StewardPageViewProps extends Pick<StewardPageProps, "bottomClearance" | "topPadding"> {
  readonly onRefresh: () => Promise<unknown>
  readonly children: ReactNode
}

/** Cards one below the other. The header and the composer float over them. */
export function StewardPage({ bottomClearance, children, onRefresh, topPadding }: StewardPageViewProps) {
  const { signal } = useStewardPalette()
  const refreshControl = usePullToRefresh(onRefresh, { color: signal, top: topPadding })
  return (
    <ScrollView
      className="min-h-0 flex-1"
      showsVerticalScrollIndicator={false}
      refreshControl={refreshControl}
      contentContainerStyle={{ paddingTop: topPadding, paddingBottom: bottomClearance + 8 }}
    >
      <View className={`${READING_WIDTH} gap-2.5 px-[15px]`}>{children}</View>
    </ScrollView>
  )
}
