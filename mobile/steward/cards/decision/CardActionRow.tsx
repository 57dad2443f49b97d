import { useState } from "react"
import { View } from "react-native"
import { haptics } from "../../../platform/screen/haptics"
import { useBackInstead } from "../../../theme/navigation/useBackInstead"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"
import { useNow } from "../../../theme/time/useNow"
import { Button } from "../../../theme/views/Button"
import { StewardText } from "../../look/StewardText"
import type { PrimaryAction } from "../../rules/cardChoices"
import { assistantSnoozePresets } from "../../rules/snoozePresets"
import { CardPill } from "../parts/CardPill"

/** The main button takes the width that the others leave. With large text it wraps into a row of its own. */
const MAIN_SHARE = "grow-1000"

/** Says why the card can't be decided here, in place of the main button. */
function NotHere({ why }: { readonly why: string }) {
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
        {why}
      </StewardText>
    </View>
  )
}

interface CardActionRowProps {
  /** The card's title, for screen readers: the buttons of all cards have the same labels. */
  readonly title: string
  readonly busy: boolean
  /** True if the card can be put off or declined. */
  readonly canDefer: boolean
  readonly primary: PrimaryAction | null
  /** When a card that was put off comes back. */
  readonly comesBack: string | null
  readonly onPrimary: () => void
  readonly onDismiss: () => void
  readonly onSnooze: (snoozeUntil: string) => void
}

/** The times at which the lawyer can be reminded. They are counted from now, however long the row stays open. */
function SnoozeChoices({
  busy,
  onCancel,
  onSnooze
}: Pick<CardActionRowProps, "busy" | "onSnooze"> & { readonly onCancel: () => void }) {
  return (
    <View className="flex-row flex-wrap gap-x-2">
      {assistantSnoozePresets(useNow()).map(({ label, snoozeUntil }) => (
        <CardPill key={label} label={label} disabled={busy} onPress={() => onSnooze(snoozeUntil)} />
      ))}
      <CardPill label="取消" onPress={onCancel} />
    </View>
  )
}

export function CardActionRow(props: CardActionRowProps) {
  const { busy, canDefer, comesBack, onDismiss, onPrimary, onSnooze, primary, title } = props
  const [isSnoozing, setIsSnoozing] = useState(false)
  useBackInstead(isSnoozing, () => setIsSnoozing(false))
  const chooseTime = () => {
    haptics.impact("light").catch(() => undefined)
    setIsSnoozing(true)
  }
  if (isSnoozing) {
    return (
      <SnoozeChoices
        busy={busy}
        onCancel={() => setIsSnoozing(false)}
        onSnooze={(until) => {
          setIsSnoozing(false)
          onSnooze(until)
        }}
      />
    )
  }
  const ofCard = { hint: title, disabled: busy }
  return (
    <View className="flex-row flex-wrap gap-2">
      {canDefer && (
        <>
          <Button look="aside" className="grow" label="不用" {...ofCard} onPress={onDismiss} />
          <Button look="aside" className="grow" label="稍后" {...ofCard} onPress={chooseTime} />
        </>
      )}
      {primary === null ? (
        <NotHere why={comesBack ?? "到电脑上处理"} />
      ) : (
        <Button
          className={MAIN_SHARE}
          label={primary.label}
          {...ofCard}
          disabled={busy || !primary.isReady}
          onPress={onPrimary}
        />
      )}
    </View>
  )
}
