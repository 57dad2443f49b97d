import { type ComponentRef, useRef } from "react"
import { type TextInput, View } from "react-native"
import {
  AuthButton,
  AuthField,
  AuthHeading,
  AuthInput,
  AuthText,
  AuthTextLink
} from "../theme/auth/AuthParts"
import { useAuthPalette } from "../theme/auth/authStyle"
import type { ParsedPairingUrl } from "./pairingLink"
import { AccountDesktopCards } from "./relay/AccountDesktopCards"
import type { AccountDesktop } from "./relay/accountDesktops"

function FieldLabel({ children }: { readonly children: string }) {
  const { muted } = useAuthPalette()
  return <AuthText style={{ marginTop: 20, color: muted, fontSize: 13, lineHeight: 18 }}>{children}</AuthText>
}

/** The computers of the user's account; below them another's address and pairing code, typed or read from a QR code. */
export function PairingForm({
  desktops,
  error,
  fields,
  isPairing,
  onChange,
  onChooseDesktop,
  onScan,
  onSubmit
}: {
  readonly desktops: ReadonlyArray<AccountDesktop>
  readonly fields: ParsedPairingUrl
  /** Why the last pairing failed. */
  readonly error: string | null
  readonly isPairing: boolean
  readonly onChange: (change: (last: ParsedPairingUrl) => ParsedPairingUrl) => void
  readonly onChooseDesktop: (desktop: AccountDesktop) => void
  readonly onScan: () => void
  readonly onSubmit: () => void
}) {
  const palette = useAuthPalette()
  const codeInput = useRef<ComponentRef<typeof TextInput>>(null)
  const { code, host } = fields
  const cannotSubmit = isPairing || host.trim() === ""
  return (
    <>
      <AuthHeading size="page" title="添加电脑" />
      <AccountDesktopCards
        desktops={desktops}
        action="连接"
        disabled={isPairing}
        onChoose={onChooseDesktop}
      />
      <FieldLabel>主机</FieldLabel>
      <AuthField marginTop={8}>
        <AuthInput
          accessibilityLabel="主机"
          placeholder="192.168.1.100:8080"
          value={host}
          // The relay details of a link belong to what the link said, not to what is typed over it.
          onChangeText={(text) => onChange((last) => ({ host: text, code: last.code }))}
          autoCapitalize="none"
          autoCorrect={false}
          keyboardType="url"
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => codeInput.current?.focus()}
        />
      </AuthField>
      <AuthText style={{ marginTop: 8, color: palette.muted, fontSize: 12, lineHeight: 18 }}>
        用 IP 地址直连时内容不加密，请只在信任的网络里使用。
      </AuthText>
      <FieldLabel>配对码</FieldLabel>
      <AuthField marginTop={8}>
        <AuthInput
          ref={codeInput}
          accessibilityLabel="配对码"
          placeholder="abc-123-xyz"
          value={code}
          onChangeText={(text) => onChange((last) => ({ host: last.host, code: text }))}
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="done"
          onSubmitEditing={() => !cannotSubmit && onSubmit()}
        />
      </AuthField>

      {/* Always there, because screen readers announce only what changes inside. */}
      <View accessibilityLiveRegion="polite">
        {error !== null && (
          <AuthText className="mt-3 text-danger-foreground" style={{ fontSize: 13, lineHeight: 18 }}>
            {error}
          </AuthText>
        )}
      </View>

      <AuthButton
        label="添加电脑"
        busyLabel="配对中…"
        isBusy={isPairing}
        disabled={cannotSubmit}
        onPress={onSubmit}
      />
      <AuthTextLink onPress={onScan} style={{ marginTop: 24 }}>
        <AuthText style={{ color: palette.foreground, fontSize: 15, fontWeight: "600" }}>扫描二维码</AuthText>
      </AuthTextLink>
    </>
  )
}
