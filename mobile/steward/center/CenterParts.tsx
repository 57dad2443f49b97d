import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { StewardText } from "../look/StewardText"
import { useStewardPalette } from "../look/stewardPalette"
import { VESKORA_RADIUS } from "../look/tokens"

/** Lies a little deeper than the sheet. */
export function InsetBox({ children }: { readonly children: ReactNode }) {
  const { modalInset } = useStewardPalette()
  return (
    <View className="px-4 py-1" style={{ borderRadius: VESKORA_RADIUS["3xl"], backgroundColor: modalInset }}>
      {children}
    </View>
  )
}

/** A hairline above all but the first. */
export function BoxRow({
  children,
  isFirst = false
}: {
  readonly isFirst?: boolean
  readonly children: ReactNode
}) {
  const { borderHairline } = useStewardPalette()
  return (
    <View className="py-3" style={!isFirst && { borderTopWidth: 1, borderColor: borderHairline }}>
      {children}
    </View>
  )
}

export function StatItem({ label, value }: { readonly label: string; readonly value: number }) {
  return (
    <View className="flex-1 items-center gap-0.5">
      <StewardText size={22} weight="semibold" tabular>
        {value}
      </StewardText>
      <StewardText size={12.5} color="fgMuted" numberOfLines={1}>
        {label}
      </StewardText>
    </View>
  )
}

interface CenterMenuRowProps {
  readonly icon: SymbolName
  readonly title: string
  readonly subtitle: string
  readonly right: string
  readonly onPress: () => void
}

export function CenterMenuRow({ icon, onPress, right, subtitle, title }: CenterMenuRowProps) {
  const palette = useStewardPalette()
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${title}，${right}`}
      accessibilityHint={subtitle}
      onPress={onPress}
      className="min-h-14 flex-row items-center gap-3 py-2 active:opacity-60"
    >
      <View
        className="h-9 w-9 items-center justify-center rounded-full"
        style={{ backgroundColor: palette.signalSoft }}
      >
        <SymbolView name={icon} size={17} tintColor={palette.signal} />
      </View>
      <View className="min-w-0 flex-1 gap-0.5">
        <StewardText size={15} weight="medium">
          {title}
        </StewardText>
        <StewardText size={12.5} color="fgMuted">
          {subtitle}
        </StewardText>
      </View>
      <StewardText size={12.5} color="fgSecondary" tabular numberOfLines={1} style={{ flexShrink: 0 }}>
        {right}
      </StewardText>
      <SymbolView name="chevron.right" size={12} tintColor={palette.fgMuted} />
    </Pressable>
  )
}
