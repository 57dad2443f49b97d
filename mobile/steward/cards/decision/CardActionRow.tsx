import { useState } from "react"
import { View } from "react-native"
import { haptics } from "../../../platform/screen/haptics"
import { useBackInstead } from "../../../theme/navigation/useBackInstead"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { Button } from "../../../theme/views/Button"
import { StewardText } from "../../look/StewardText"
import type { PrimaryAction } from "../../rules/cardChoices"
import { assistantSnoozePresets, type SnoozePreset } from "../../rules/snoozePresets"
import { CardPill } from "../parts/CardPill"

/** The main button takes what the others leave. Large letters push it into a row of its own, and they share theirs. */
const MAIN_SHARE = "grow-1000"

function AtTheComputer() {
  const palette = useStewardPalette()
  return (
    <View
      className={`min-h-11 items-center justify-center ${MAIN_SHARE}`}
      style={{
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
          <Button look="aside" className="grow" label="不用" disabled={busy} onPress={onDismiss} />
          <Button look="aside" className="grow" label="稍后" disabled={busy} onPress={openPresets} />
        </>
      )}
      {primary === null ? (
        <AtTheComputer />
      ) : (
        <Button
          className={MAIN_SHARE}
          label={primary.label}
          disabled={busy || !primary.isReady}
          onPress={onPrimary}
        />
      )}
    </View>
  )
}
