import { useEffect, useRef } from "react"
import { Pressable, View } from "react-native"
import { type CameraAccess, QrCamera } from "../platform/exchange/qrCamera"
import { showAlert } from "../platform/screen/alerts"
import { AuthHeading, AuthHint, AuthText, AuthTextLink } from "../theme/auth/AuthParts"
import { useAuthPalette } from "../theme/auth/authStyle"
import { PairingViewfinder } from "./PairingViewfinder"
import { PAIRING_HINT } from "./relay/pairingSteps"
import { readScannedCode, type ScannedCode } from "./scannedCode"

/** The camera reports a code again and again. After one was dealt with the next is awaited this long. */
const NEXT_READ_MS = 600

function NoPicture({ access, onAllow }: { readonly access: CameraAccess; readonly onAllow: () => void }) {
  const isMissing = access === "missing"
  return (
    <View className="flex-1 items-center justify-center gap-4 px-8">
      <AuthText style={{ color: "rgba(255,255,255,0.72)", fontSize: 14, textAlign: "center" }}>
        {isMissing ? "没有找到可用的相机，请手动输入地址" : "需要相机权限才能扫描二维码"}
      </AuthText>
      {!isMissing && (
        <Pressable
          accessibilityRole="button"
          onPress={onAllow}
          className="min-h-11 justify-center rounded-full bg-white px-5 active:opacity-80"
        >
          <AuthText style={{ color: "#0b0d12", fontSize: 14, fontWeight: "600" }}>允许使用相机</AuthText>
        </Pressable>
      )}
    </View>
  )
}

export function PairingScanner({
  access,
  onAllow,
  onCode,
  onManual
}: {
  /** Whether the app may use the camera. Undefined until that is known. */
  readonly access: CameraAccess | undefined
  readonly onAllow: () => void
  readonly onCode: (code: Exclude<ScannedCode, { readonly kind: "refused" }>) => void
  /** Called when the user wants to type the address, or has to. */
  readonly onManual: () => void
}) {
  const palette = useAuthPalette()
  const isLocked = useRef(false)
  const unlocking = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(unlocking.current), [])

  const onRead = (text: string) => {
    if (isLocked.current) return
    isLocked.current = true
    const code = readScannedCode(text)
    if (code.kind !== "refused") return onCode(code)
    // The same code is still in the picture while the user reads what is wrong with it.
    const unlock = () => {
      unlocking.current = setTimeout(() => (isLocked.current = false), NEXT_READ_MS)
    }
    showAlert("二维码无效", code.message, [{ text: "知道了", onPress: unlock }])
  }

  const onFailure = () => {
    showAlert("无法打开相机", "请关闭其他正在使用相机的应用后重试，或手动输入地址。")
    onManual()
  }

  return (
    <>
      <AuthHeading size="page" title="扫描二维码" subtitle="对准电脑上梧岚里的配对二维码" />
      <View style={{ marginTop: 20 }}>
        <PairingViewfinder scanning={access === "granted"}>
          {access === "granted" && <QrCamera onRead={onRead} onFailure={onFailure} />}
          {access !== undefined && access !== "granted" && <NoPicture access={access} onAllow={onAllow} />}
        </PairingViewfinder>
      </View>
      <AuthHint>{PAIRING_HINT}</AuthHint>
      <AuthTextLink accessibilityLabel="手动输入地址" onPress={onManual} style={{ marginTop: 24 }}>
        <AuthText style={{ color: palette.foreground, fontSize: 15, fontWeight: "600" }}>
          手动输入地址
        </AuthText>
      </AuthTextLink>
    </>
  )
}
