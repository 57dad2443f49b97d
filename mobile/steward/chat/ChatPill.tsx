import type { ReactNode } from "react"
import { Pressable } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { StewardText } from "../look/StewardText"
import { StewardWorkMark } from "../look/StewardWorkMark"

interface ChatPillProps {
  readonly label: string
  readonly busy?: boolean
  readonly isOpen?: boolean
  readonly onPress: () => void
  readonly children?: ReactNode
}

/** Shows more of the conversation: earlier days, or cards that were put off. */
export function ChatPill({ busy = false, children, isOpen, label, onPress }: ChatPillProps) {
  const palette = useStewardPalette()
  return (
    <Pressable
      accessibilityRole="button"
      aria-busy={busy}
      {...(isOpen !== undefined && { "aria-expanded": isOpen })}
      disabled={busy}
      onPress={onPress}
      className="min-h-11 flex-row items-center gap-2 px-4 active:opacity-70"
      style={{
        borderRadius: VESKORA_RADIUS.pill,
        borderWidth: 1,
        borderColor: palette.glassBorder,
        backgroundColor: palette.glassBg
      }}
    >
      {busy ? (
        <StewardWorkMark size={15} />
      ) : (
        <SymbolView name="clock" size={14} tintColor={palette.fgSecondary} />
      )}
      <StewardText size={13} weight="medium" color="fgSecondary" tabular style={{ flexShrink: 1 }}>
        {label}
      </StewardText>
      {children}
    </Pressable>
  )
}
