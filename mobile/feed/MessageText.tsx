import { useAppearancePreferences } from "../theme/appearance"
import { resolveNativeMarkdownTypography } from "../theme/fontScale"
import { AppText, type AppTextProps } from "../theme/text/AppText"

const useTypography = () =>
  resolveNativeMarkdownTypography(useAppearancePreferences().appearance.baseFontSize)

/** What people and agents say is read at length, and set with more room than the interface around it. */
export function MessageText(props: AppTextProps) {
  const { fontSize, lineHeight } = useTypography()
  return <AppText {...props} style={{ fontSize, lineHeight }} />
}

export function MessageHeading({ level, ...props }: AppTextProps & { readonly level: number }) {
  const { headingFontSizes, lineHeight } = useTypography()
  const fontSize = headingFontSizes[level - 1]!
  return (
    <AppText
      accessibilityRole="header"
      {...props}
      style={{ fontSize, lineHeight: Math.max(fontSize + 6, lineHeight + 2) }}
    />
  )
}
