import type { ReactNode } from "react"
import { useWindowDimensions, View, type ViewStyle } from "react-native"
import { useAuthPalette } from "../theme/auth/authStyle"

const VIEWFINDER = {
  radius: 24,
  ink: "#0b0d12",
  corner: 34,
  cornerWidth: 3,
  cornerRadius: 12,
  cornerInset: "22%",
  lineInset: "24%"
} as const

const { corner, cornerInset: inset, cornerRadius, cornerWidth, lineInset, radius } = VIEWFINDER

const CORNERS: ReadonlyArray<ViewStyle> = [
  {
    top: inset,
    left: inset,
    borderTopWidth: cornerWidth,
    borderLeftWidth: cornerWidth,
    borderTopLeftRadius: cornerRadius
  },
  {
    top: inset,
    right: inset,
    borderTopWidth: cornerWidth,
    borderRightWidth: cornerWidth,
    borderTopRightRadius: cornerRadius
  },
  {
    bottom: inset,
    left: inset,
    borderBottomWidth: cornerWidth,
    borderLeftWidth: cornerWidth,
    borderBottomLeftRadius: cornerRadius
  },
  {
    bottom: inset,
    right: inset,
    borderBottomWidth: cornerWidth,
    borderRightWidth: cornerWidth,
    borderBottomRightRadius: cornerRadius
  }
]

function ScanningLine() {
  const { signal } = useAuthPalette()
  return (
    <View
      style={{
        position: "absolute",
        top: "50%",
        left: lineInset,
        right: lineInset,
        height: 2,
        borderRadius: 1,
        backgroundColor: signal,
        boxShadow: [{ offsetX: 0, offsetY: 0, blurRadius: 7, color: signal }]
      }}
    />
  )
}

/** On a phone that lies on its side, a square as wide as the page would have its middle below the window. */
const HEIGHT_ABOVE = 190
const LEAST_SIDE = 200

/** The square in which a QR code is looked for: the camera's picture, or why there is none. */
export function PairingViewfinder({
  scanning,
  children
}: {
  readonly scanning: boolean
  readonly children: ReactNode
}) {
  const { height } = useWindowDimensions()
  return (
    <View
      style={{
        width: "100%",
        maxWidth: Math.max(LEAST_SIDE, height - HEIGHT_ABOVE),
        alignSelf: "center",
        aspectRatio: 1,
        overflow: "hidden",
        borderRadius: radius,
        borderCurve: "continuous",
        backgroundColor: VIEWFINDER.ink
      }}
    >
      {children}
      <View pointerEvents="none" style={{ position: "absolute", inset: 0 }}>
        {CORNERS.map((edges, index) => (
          <View
            key={index}
            style={{ position: "absolute", width: corner, height: corner, borderColor: "#ffffff", ...edges }}
          />
        ))}
        {scanning && <ScanningLine />}
      </View>
    </View>
  )
}
