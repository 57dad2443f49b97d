import { StackActions, useNavigation, useRoute } from "@react-navigation/native"
import { useEffect, useEffectEvent, useId, useState } from "react"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../connection/computers/pairingRoutes"
import { onceAtATime, useIsUnderWay } from "../connection/underWay"
import { type CameraAccess, useCameraAccess } from "../platform/exchange/qrCamera"
import { showAlert } from "../platform/screen/alerts"
import { AuthSubPage } from "../theme/auth/AuthSubPage"
import { useBackInstead } from "../theme/navigation/useBackInstead"
import { useIsSeen } from "../theme/navigation/useIsSeen"
import { explainRefusal, type RefusalTexts } from "../theme/overlays/explainRefusal"
import { usePairingByLink } from "./pairingByLink"
import { PAIRING_ERROR_ADDRESS } from "./pairingErrorCopy"
import { PairingForm } from "./PairingForm"
import { buildPairingUrl, readPairingUrl } from "./pairingLink"
import { PairingScanner } from "./PairingScanner"
import { preferComputer } from "./preferComputer"
import { RelayPairingPanel } from "./relay/RelayPairingPanel"
import type { RelayPairingSource } from "./relay/relayPairingRun"
import { useDiscoveredDesktops } from "./relay/useDiscoveredDesktops"
import { useRelayPairing } from "./relay/useRelayPairing"
import type { ScannedCode } from "./scannedCode"
import { enqueueStaleComputerPrompt } from "./staleComputerPrompts"

/** How long the screen says that the pairing worked, before it closes. */
const SUCCESS_MS = 800

const CAMERA: RefusalTexts = {
  title: "需要使用相机",
  askable: "允许使用相机扫描电脑配对二维码。",
  refused: "此应用没有相机权限。请打开设置并启用相机权限。"
}

const explain = (access: Exclude<CameraAccess, "granted">) =>
  access === "missing"
    ? showAlert("没有找到相机", "请手动输入地址和配对码。")
    : explainRefusal(access, CAMERA)

/** Adds a computer: one of the user's account, one by its QR code, or one by its address and pairing code. */
export default function ConnectionsNewRouteScreen() {
  const navigation = useNavigation()
  const given = useRoute().params as ReactNavigation.RootParamList["ConnectionsNew"]
  // A link that names a parameter twice gives a list.
  const [mode] = [given?.mode].flat()
  const opensScanner = mode === CONNECTIONS_NEW_SCAN_PARAMS.mode
  const [computer, setComputer] = useState<RelayPairingSource | null>(given?.accountDesktop ?? null)
  const isOfAccount = computer !== null && !("ps" in computer)
  const relay = useRelayPairing(computer)
  const camera = useCameraAccess()
  const byLink = usePairingByLink()

  const [isScanning, setIsScanning] = useState(opensScanner && computer === null)
  // A code works only once. A second tap must not try it again, and report that it has expired.
  const pairing = `pairing by address ${useId()}`
  const isPairing = useIsUnderWay(pairing)
  // A link that was scanned, and with which no pairing has succeeded yet, fills the form again.
  const [fields, setFields] = useState(() => readPairingUrl(byLink.link))
  const { desktops } = useDiscoveredDesktops(!isScanning && computer === null)
  const [isPairedByLink, setIsPairedByLink] = useState(false)

  const leave = () => {
    if (navigation.canGoBack()) navigation.goBack()
    else navigation.dispatch(StackActions.replace("MainTabs"))
  }

  const startScanning = async () => {
    const access = camera.access === "granted" ? "granted" : await camera.request()
    if (access === "granted") setIsScanning(true)
    else explain(access)
  }

  const pair = async () => {
    const link = buildPairingUrl(fields.host, fields.code, fields)
    if (link === null) return byLink.setError(PAIRING_ERROR_ADDRESS)
    setFields(readPairingUrl(link))
    if (await byLink.pair(link)) setIsPairedByLink(true)
  }

  const leaveAfterPairing = useEffectEvent(leave)
  const paired = relay.phase?.phase === "succeeded" ? relay.phase : null
  useEffect(() => {
    if (paired === null) return
    enqueueStaleComputerPrompt(paired.environmentId, paired.label)
    preferComputer(paired.environmentId)
  }, [paired])
  const isSeen = useIsSeen()
  const leavesAfter = isPairedByLink ? 0 : paired === null ? null : SUCCESS_MS
  // If a link has led the lawyer elsewhere while the computer answered, this screen closes once she is back.
  useEffect(() => {
    if (!isSeen || leavesAfter === null) return
    const timer = setTimeout(leaveAfterPairing, leavesAfter)
    return () => clearTimeout(timer)
  }, [isSeen, leavesAfter])

  const takeCode = (code: Exclude<ScannedCode, { readonly kind: "refused" }>) => {
    setIsScanning(false)
    if (code.kind === "relay") return setComputer(code.computer)
    setFields(code.parsed)
    byLink.setLink(code.pairingUrl)
  }

  const tryAgain = () => {
    const needsCode = relay.phase?.phase === "failed" && relay.phase.reason === "code_needed"
    if (isOfAccount && !needsCode) return setComputer({ ...computer })
    setComputer(null)
    void startScanning()
  }

  const canScan = camera.access === "granted"
  const isPastFirstStep = computer !== null || (opensScanner ? !isScanning && canScan : isScanning)
  const stepBack = () => {
    setComputer(null)
    setIsScanning(!isScanning && !isOfAccount && canScan)
  }
  useBackInstead(isPastFirstStep, stepBack)

  return (
    <AuthSubPage onBack={isPastFirstStep ? stepBack : leave}>
      {isScanning ? (
        <PairingScanner
          access={camera.access}
          onAllow={() => void startScanning()}
          onCode={takeCode}
          onManual={() => setIsScanning(false)}
        />
      ) : computer !== null ? (
        <RelayPairingPanel
          phase={relay.phase ?? { phase: "connecting" }}
          mode={isOfAccount ? "account" : "qr"}
          onRescan={tryAgain}
          onCancel={leave}
        />
      ) : (
        <PairingForm
          desktops={desktops}
          fields={fields}
          error={byLink.error}
          isPairing={isPairing}
          onChange={setFields}
          onChooseDesktop={setComputer}
          onScan={() => void startScanning()}
          onSubmit={() => void onceAtATime(pairing, pair)}
        />
      )}
    </AuthSubPage>
  )
}
