import { View } from "react-native"
import { displayComputerName, normalizeComputerName } from "../../connection/computers/computerNames"
import { AuthButton, AuthText } from "../../theme/auth/AuthParts"
import { AUTH, useAuthPalette } from "../../theme/auth/authStyle"
import { SymbolView } from "../../theme/icons/SymbolView"
import { momentLabel } from "../../theme/time/momentLabel"
import { useNow } from "../../theme/time/useNow"
import type { AccountDesktop } from "./accountDesktops"

/** The computers that are online with the user's account. Draws nothing if there are none. */
export function AccountDesktopCards({
  action,
  desktops,
  disabled = false,
  onChoose
}: {
  /** What the button beside each computer says. */
  readonly action: string
  readonly desktops: ReadonlyArray<AccountDesktop>
  readonly disabled?: boolean
  readonly onChoose: (desktop: AccountDesktop) => void
}) {
  const palette = useAuthPalette()
  const now = useNow()
  /** When a computer came online, if another has the same name: the user knows which one she has just switched on. */
  const sinceOf = ({ connectedAt, label }: AccountDesktop) => {
    const name = normalizeComputerName(label)
    const isAlone = desktops.filter((other) => normalizeComputerName(other.label) === name).length === 1
    const moment = isAlone ? null : momentLabel(connectedAt, now)
    return moment === null ? null : `${moment} 上线`
  }
  if (desktops.length === 0) return null
  return (
    <View style={{ marginTop: 24, gap: 12 }}>
      <AuthText
        accessibilityRole="header"
        style={{ color: palette.foreground, fontSize: 16, fontWeight: "600" }}
      >
        发现你的电脑
      </AuthText>
      {desktops.map((desktop) => (
        <View
          key={desktop.deviceId}
          style={{
            padding: 16,
            borderWidth: 1,
            borderColor: palette.border,
            borderRadius: AUTH.radius,
            borderCurve: "continuous"
          }}
        >
          <View style={{ flexDirection: "row", alignItems: "center", gap: 12 }}>
            <SymbolView name="desktopcomputer" size={24} tintColor={palette.foreground} />
            <View style={{ flex: 1 }}>
              <AuthText
                numberOfLines={2}
                style={{ color: palette.foreground, fontSize: 16, fontWeight: "500" }}
              >
                {displayComputerName(desktop.label)}
              </AuthText>
              <AuthText style={{ color: palette.muted, fontSize: 13, lineHeight: 18, marginTop: 2 }}>
                {["在线", desktop.busy && "使用中", sinceOf(desktop)].filter(Boolean).join(" · ")}
              </AuthText>
            </View>
          </View>
          <AuthButton
            label={action}
            accessibilityLabel={[`${action}：${displayComputerName(desktop.label)}`, sinceOf(desktop)]
              .filter(Boolean)
              .join("，")}
            height={48}
            disabled={disabled || desktop.busy}
            onPress={() => onChoose(desktop)}
          />
        </View>
      ))}
    </View>
  )
}
