import { CameraView, useCameraPermissions } from "expo-camera"
import { type ComponentType, useEffect, useEffectEvent } from "react"
import { StyleSheet } from "react-native"
import { type Access, accessOf, requestAccess } from "../device/access"
import { appState } from "../device/appState"

/** "missing" says that the device has no camera. */
export type CameraAccess = Access | "missing"

/** Whether the camera may be used: undefined until that is known. The user is not asked before `request`. */
export type UseCameraAccess = () => {
  readonly access: CameraAccess | undefined
  readonly request: () => Promise<CameraAccess>
}

export interface QrCameraProps {
  /** Called with the text of each code, again and again while one is in the picture. */
  readonly onRead: (text: string) => void
  /** Called if the camera breaks off or never starts. */
  readonly onFailure: () => void
}

export const useCameraAccess: UseCameraAccess = () => {
  const [permission, request, look] = useCameraPermissions()
  const lookAgain = useEffectEvent(() => void look())
  // The user may have allowed the camera in the settings.
  useEffect(() => appState.subscribe((state) => state === "active" && lookAgain()), [])
  return {
    access: permission === null ? undefined : accessOf(permission),
    request: () => requestAccess(look, request)
  }
}

/** The picture of the camera at the back; it fills its parent. */
export const QrCamera: ComponentType<QrCameraProps> = ({ onFailure, onRead }) => (
  <CameraView
    style={StyleSheet.absoluteFill}
    facing="back"
    barcodeScannerSettings={{ barcodeTypes: ["qr"] }}
    // `data` is meant to be shown to people, and may lack a part of the code's text.
    onBarcodeScanned={({ data, raw }) => onRead(raw ?? data)}
    onMountError={onFailure}
  />
)
