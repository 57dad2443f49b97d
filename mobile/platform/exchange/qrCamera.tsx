import { CameraView, useCameraPermissions } from "expo-camera"
import type { ComponentType } from "react"
import { StyleSheet } from "react-native"

/**
 * - granted: the camera may be shown
 * - askable: the user has not been asked, or may be asked again
 * - refused: only the settings of the system or the browser can change it
 * - missing: there is no camera to ask for
 */
export type CameraAccess = "granted" | "askable" | "refused" | "missing"

/** Nothing is asked of the user before `request`. The access is undefined until it is known. */
export type UseCameraAccess = () => {
  readonly access: CameraAccess | undefined
  readonly request: () => Promise<CameraAccess>
}

export interface QrCameraProps {
  /** Called with the text of each code, again and again while one is in the picture. */
  readonly onRead: (text: string) => void
  /** The camera broke off or never started. */
  readonly onFailure: () => void
}

const accessOf = ({ canAskAgain, granted }: { readonly granted: boolean; readonly canAskAgain: boolean }) => {
  if (granted) return "granted"
  return canAskAgain ? "askable" : "refused"
}

export const useCameraAccess: UseCameraAccess = () => {
  const [permission, request] = useCameraPermissions()
  return {
    access: permission === null ? undefined : accessOf(permission),
    request: async () => accessOf(await request())
  }
}

/** The picture of the camera at the back; it fills its parent. */
export const QrCamera: ComponentType<QrCameraProps> = ({ onFailure, onRead }) => (
  <CameraView
    style={StyleSheet.absoluteFill}
    facing="back"
    barcodeScannerSettings={{ barcodeTypes: ["qr"] }}
    onBarcodeScanned={({ data }) => onRead(data)}
    onMountError={onFailure}
  />
)
