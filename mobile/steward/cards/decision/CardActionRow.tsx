import { useState } from "react"
import { View } from "react-native"
import { haptics } from "../../../platform/screen/haptics"
import { useBackInstead } from "../../../theme/navigation/useBackInstead"
import { StewardText } from "../../look/StewardText"
import { useStewardPalette } from "../../look/stewardPalette"
import { VESKORA_RADIUS } from "../../look/tokens"
import type { PrimaryAction } from "../../rules/cardChoices"
import { assistantSnoozePresets, type SnoozePreset } from "../../rules/snoozePresets"
import { CardButton } from "../parts/CardButton"
import { CardPill } from "../parts/CardPill"

/** The main button takes what the others leave. Large letters push it into a row of its own, and they share theirs. */
const MAIN_SHARE = 1000

function AtTheComputer() {
  const palette = useStewardPalette()
  return (
    <View
      className="min-h-11 items-center justify-center"
      style={{
        flexGrow: MAIN_SHARE,
        paddingHorizontal: 16,
        borderRadius: VESKORA_RADIUS.pill,
        backgroundColor: palette.cardBtnBg
      }}
    >
      <StewardText size={14} color="fgMuted">
        到电脑上处理
      </StewardText>
    </View>
  )
}

interface CardActionRowProps {
  readonly busy: boolean
  /** The card can be put aside or turned down. */
  readonly canDefer: boolean
  readonly primary: PrimaryAction | null
  readonly onPrimary: () => void
  readonly onDismiss: () => void
  readonly onSnooze: (snoozeUntil: string) => void
}

export function CardActionRow(props: CardActionRowProps) {
  const { busy, canDefer, onDismiss, onPrimary, onSnooze, primary } = props
  /** While the lawyer chooses when to be reminded. */
  const [presets, setPresets] = useState<ReadonlyArray<SnoozePreset> | null>(null)
  useBackInstead(presets !== null, () => setPresets(null))
  const openPresets = () => {
    haptics.impact("light").catch(() => undefined)
    setPresets(assistantSnoozePresets(Date.now()))
  }
  if (presets !== null) {
    return (
      <View className="flex-row flex-wrap gap-x-2">
        {presets.map(({ label, snoozeUntil }) => (
          <CardPill
            key={snoozeUntil}
            label={label}
            disabled={busy}
            onPress={() => {
              setPresets(null)
              onSnooze(snoozeUntil)
            }}
          />
        ))}
        <CardPill label="取消" onPress={() => setPresets(null)} />
      </View>
    )
  }
  return (
    <View className="flex-row flex-wrap gap-2">
      {canDefer && (
        <>
          <CardButton label="不用" grow={1} disabled={busy} onPress={onDismiss} />
          <CardButton label="稍后" grow={1} disabled={busy} onPress={openPresets} />
        </>
      )}
      {primary === null ? (
        <AtTheComputer />
      ) : (
        <CardButton
          isPrimary
          grow={MAIN_SHARE}
          label={primary.label}
          disabled={busy || !primary.isReady}
          isFaint={!primary.isReady}
          onPress={onPrimary}
        />
      )}
    </View>
  )
}
