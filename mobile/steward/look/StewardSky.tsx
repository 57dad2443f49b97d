import { type ComponentProps, useId } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import Svg, { Defs, G, LinearGradient, Mask, RadialGradient, Rect, Stop } from "react-native-svg"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { type Appearance, downwards, VESKORA_LA_SKY_STOPS } from "../../theme/steward/tokens"

/** A glow whose centre lies above the screen. `center` and `radii` are fractions of the screen's width and height. */
const GLOW = {
  light: {
    center: [0.5, -0.12],
    radii: [0.96, 0.5],
    stops: [
      [0, "154,196,242", 0.52],
      [0.48, "206,226,248", 0.3],
      [0.82, "206,226,248", 0]
    ]
  },
  dark: {
    center: [0.5, -0.1],
    radii: [0.95, 0.5],
    stops: [
      [0, "56,86,138", 0.42],
      [0.46, "30,42,64", 0.28],
      [0.78, "30,42,64", 0]
    ]
  }
} as const

const percent = (part: number) => `${part * 100}%`

const skyOf = (appearance: Appearance): string => {
  const { center, radii, stops } = GLOW[appearance]
  const glow = stops.map(([offset, color, opacity]) => `rgba(${color},${opacity}) ${percent(offset)}`)
  const shape = `ellipse ${radii.map(percent).join(" ")} at ${center.map(percent).join(" ")}`
  return `radial-gradient(${shape}, ${glow.join(", ")}), ${downwards(VESKORA_LA_SKY_STOPS[appearance])}`
}

const SKY = { light: skyOf("light"), dark: skyOf("dark") }

/** Lies behind everything that the steward shows. */
export function StewardSky() {
  const { dark, skyBottom } = useStewardPalette()
  return (
    <View
      pointerEvents="none"
      style={[
        StyleSheet.absoluteFill,
        { backgroundColor: skyBottom, backgroundImage: dark ? SKY.dark : SKY.light }
      ]}
    />
  )
}

/** How the sky's edge fades out. */
const FEATHER = [
  [0, 1],
  [0.38, 0.69],
  [0.74, 0.26],
  [1, 0]
] as const

const SMALLEST = { width: 320, height: 600 }

interface SkyEdgeProps {
  readonly solidHeight: number
  readonly featherHeight: number
}

/** The upper part of the same sky. Content that scrolls fades out behind it. */
export function SkyEdge({ featherHeight, solidHeight }: SkyEdgeProps) {
  const { dark } = useStewardPalette()
  const window = useWindowDimensions()
  const id = useId().replace(/[^A-Za-z0-9]/g, "")
  const width = Math.max(window.width, SMALLEST.width)
  const height = Math.max(window.height, SMALLEST.height)
  const edge = solidHeight + featherHeight
  const appearance = dark ? "dark" : "light"
  const { center, radii, stops } = GLOW[appearance]
  const area = { x: 0, y: 0, width, height: edge }
  const down = (to: number, from = 0): ComponentProps<typeof LinearGradient> => ({
    gradientUnits: "userSpaceOnUse",
    x1: 0,
    x2: 0,
    y1: from,
    y2: to
  })
  return (
    <Svg
      aria-hidden
      width={width}
      height={edge}
      style={{ position: "absolute", top: 0, left: 0 }}
      pointerEvents="none"
    >
      <Defs>
        <LinearGradient id={`stewardSkyBase-${id}`} {...down(height)}>
          {VESKORA_LA_SKY_STOPS[appearance].map(([offset, color]) => (
            <Stop key={offset} offset={offset} stopColor={color} />
          ))}
        </LinearGradient>
        <RadialGradient
          id={`stewardSkyGlow-${id}`}
          gradientUnits="userSpaceOnUse"
          cx={0}
          cy={0}
          r={1}
          gradientTransform={`translate(${center[0] * width} ${center[1] * height}) scale(${radii[0] * width} ${radii[1] * height})`}
        >
          {stops.map(([offset, color, opacity]) => (
            <Stop key={offset} offset={offset} stopColor={`rgb(${color})`} stopOpacity={opacity} />
          ))}
        </RadialGradient>
        <LinearGradient id={`stewardSkyAlpha-${id}`} {...down(edge, solidHeight)}>
          {FEATHER.map(([offset, opacity]) => (
            <Stop key={offset} offset={offset} stopColor="#ffffff" stopOpacity={opacity} />
          ))}
        </LinearGradient>
        <Mask id={`stewardSkyMask-${id}`} maskUnits="userSpaceOnUse" {...area}>
          <Rect {...area} fill={`url(#stewardSkyAlpha-${id})`} />
        </Mask>
      </Defs>
      <G mask={`url(#stewardSkyMask-${id})`}>
        <Rect {...area} fill={`url(#stewardSkyBase-${id})`} />
        <Rect {...area} fill={`url(#stewardSkyGlow-${id})`} />
      </G>
    </Svg>
  )
}
