import { View } from "react-native"
import { whenBack } from "../../../connection/away"
import { useIsPhoneOffline } from "../../../connection/environmentCatalog"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { StewardText } from "../../look/StewardText"
import { StewardWorkMark } from "../../look/StewardWorkMark"
import { StewardCardSurface } from "../parts/StewardCardSurface"

interface Progress {
  readonly done: number
  readonly total: number
}

const statusOf = (progress: Progress | null | undefined): string =>
  progress && progress.total > 0 ? `正在执行 ${progress.done}/${progress.total}` : "正在执行…"

interface StewardDoingCardProps {
  readonly title: string
  readonly progress?: Progress | null | undefined
  readonly metaLeft: string | null
  /** True while the decision waits on the phone, because the computer can't be reached. */
  readonly isQueued?: boolean
}

/** Something that the steward is working on. */
export function StewardDoingCard({ isQueued = false, metaLeft, progress, title }: StewardDoingCardProps) {
  const palette = useStewardPalette()
  const back = whenBack(useIsPhoneOffline())
  return (
    <StewardCardSurface
      radius={VESKORA_RADIUS.card}
      contentStyle={{ flexDirection: "row", alignItems: "center", gap: 12, padding: 12 }}
    >
      <View
        className="h-9 w-9 items-center justify-center"
        style={{ borderRadius: VESKORA_RADIUS.lg, backgroundColor: palette.signalSoft }}
      >
        {isQueued ? (
          <SymbolView name="clock" size={18} tintColor={palette.signal} />
        ) : (
          <StewardWorkMark size={18} />
        )}
      </View>
      <View className="min-w-0 flex-1 gap-0.5">
        <StewardText size={15} weight="semibold">
          {title}
        </StewardText>
        <View className="flex-row flex-wrap items-baseline gap-x-2">
          <StewardText size={12.5} weight="medium" color="signal" tabular style={{ flexShrink: 1 }}>
            {isQueued ? `等${back}执行` : statusOf(progress)}
          </StewardText>
          {metaLeft !== null && (
            <StewardText size={12.5} color="fgMuted" style={{ flexShrink: 1 }}>
              {metaLeft}
            </StewardText>
          )}
        </View>
      </View>
    </StewardCardSurface>
  )
}
