import { useEffect, useState } from "react"
import { View } from "react-native"
import { displayComputerName } from "../../connection/computers/computerNames"
import { AuthButton, AuthHeading, AuthHint, AuthText } from "../../theme/auth/AuthParts"
import { AuthStep } from "../../theme/auth/AuthStep"
import { AUTH, useAuthPalette } from "../../theme/auth/authStyle"
import {
  formatPairingSas,
  PAIRING_HINT,
  PAIRING_STEP_TITLES,
  pairingSteps,
  secondsLeft
} from "./pairingSteps"
import type { RelayPairingPhase } from "./relayPairingRun"

/** A computer that answers at once needs no advice. */
const CONNECTING_HINT_DELAY_MS = 5_000

/** A view of its own, so that its wait starts over with each phase that shows it. */
function HintAfterAWhile() {
  const [isLate, setIsLate] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setIsLate(true), CONNECTING_HINT_DELAY_MS)
    return () => clearTimeout(timer)
  }, [])
  return isLate && <AuthHint>{PAIRING_HINT}</AuthHint>
}

const useSecondsLeft = (deadlineMs: number | null): number | null => {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (deadlineMs === null) return
    const read = () => setNow(Date.now())
    read()
    const timer = setInterval(read, 1000)
    return () => clearInterval(timer)
  }, [deadlineMs])
  return deadlineMs === null ? null : secondsLeft(deadlineMs, now)
}

function SafetyDigits({ sas }: { readonly sas: string }) {
  const palette = useAuthPalette()
  return (
    <View
      accessible
      accessibilityLiveRegion="polite"
      // One digit after the other, as they are compared.
      accessibilityLabel={`安全核对码：${[...sas].join(" ")}。请在电脑上核对相同的安全码，再点允许`}
      style={{
        marginTop: 12,
        padding: 18,
        alignItems: "center",
        gap: 8,
        borderWidth: 1,
        borderColor: palette.border,
        borderRadius: AUTH.radius,
        borderCurve: "continuous"
      }}
    >
      <AuthText style={{ color: palette.muted, fontSize: 13 }}>安全核对码</AuthText>
      <AuthText
        className="font-mono"
        style={{
          color: palette.foreground,
          fontSize: 32,
          lineHeight: 42,
          fontWeight: "600",
          fontVariant: ["tabular-nums"]
        }}
      >
        {formatPairingSas(sas)}
      </AuthText>
      <AuthText style={{ color: palette.muted, fontSize: 13, lineHeight: 20, textAlign: "center" }}>
        请在电脑上核对相同的安全码，再点允许
      </AuthText>
    </View>
  )
}

/** How a pairing over the relay goes on, from the first step to its end. */
export function RelayPairingPanel({
  mode = "qr",
  onCancel,
  onRescan,
  phase
}: {
  /** Whether the computer was scanned, or chosen among those of the account. */
  readonly mode?: "qr" | "account"
  readonly onCancel: () => void
  /** Tries again, with the same computer or with a new code. */
  readonly onRescan: () => void
  readonly phase: RelayPairingPhase
}) {
  const seconds = useSecondsLeft(phase.phase === "confirming" ? phase.deadlineMs : null)
  if (phase.phase === "failed") {
    return (
      <>
        <View accessibilityLiveRegion="polite">
          <AuthHeading size="page" title="没连上电脑" subtitle={phase.message} />
        </View>
        {mode === "qr" || phase.reason === "code_needed" ? (
          <AuthButton
            label={mode === "qr" ? "重新扫码" : "扫描二维码"}
            icon="qrcode.viewfinder"
            height={50}
            onPress={onRescan}
          />
        ) : (
          <AuthButton label="重试连接" icon="arrow.clockwise" height={50} onPress={onRescan} />
        )}
        <AuthButton label="取消" variant="secondary" height={50} onPress={onCancel} />
      </>
    )
  }
  const states = pairingSteps(phase.phase)
  return (
    <>
      <AuthHeading
        size="page"
        title={phase.phase === "succeeded" ? `已连上 ${displayComputerName(phase.label)}` : "正在连接电脑"}
      />
      <View style={{ marginTop: 16 }}>
        {PAIRING_STEP_TITLES.map((title, index) => (
          <AuthStep
            key={title}
            index={index}
            first={index === 0}
            title={title}
            state={states[index]!}
            trailing={index === 1 && seconds !== null ? `${seconds} 秒` : undefined}
          />
        ))}
      </View>
      {phase.phase === "confirming" && phase.sas !== "" && <SafetyDigits sas={phase.sas} />}
      {phase.phase === "connecting" && <HintAfterAWhile />}
      {(phase.phase === "confirming" || phase.phase === "registering") && <AuthHint>{PAIRING_HINT}</AuthHint>}
      {phase.phase !== "succeeded" && <AuthButton label="取消" variant="secondary" onPress={onCancel} />}
    </>
  )
}
