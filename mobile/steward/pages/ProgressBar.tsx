import { View } from "react-native"
import { useStewardPalette } from "../../theme/steward/stewardPalette"

interface ProgressBarProps {
  readonly done: number
  readonly total: number
}

export function ProgressBar({ done, total }: ProgressBarProps) {
  const { cardBtnBg, signal } = useStewardPalette()
  const percent = Math.min(100, Math.round((done / total) * 100))
  return (
    <View
      accessibilityRole="progressbar"
      aria-valuenow={percent}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-label={`已完成 ${percent}%`}
      className="h-1 overflow-hidden rounded-full"
      style={{ backgroundColor: cardBtnBg }}
    >
      <View className="h-1 rounded-full" style={{ width: `${percent}%`, backgroundColor: signal }} />
    </View>
  )
}
