// The steward has a look of its own, which no theme of the app changes: a sky, and cards like paper in front of it.

export type Appearance = "light" | "dark"

/** The colours of a gradient. Their offsets go from 0 at the top to 1. */
type Stops = ReadonlyArray<readonly [offset: number, color: string]>

/** A gradient from top to bottom, for the style `backgroundImage`. */
export const downwards = (stops: Stops): string =>
  `linear-gradient(to bottom, ${stops.map(([offset, color]) => `${color} ${offset * 100}%`).join(", ")})`

const evenly = (...colors: ReadonlyArray<string>): Stops =>
  colors.map((color, index) => [index / (colors.length - 1), color])

export const VESKORA_TYPOGRAPHY = {
  weight: { regular: 400, medium: 500, semibold: 600, max: 600 },
  size: {
    "2xs": 12,
    xs: 13,
    base: 14,
    convBody: 15,
    lg: 16,
    headingSm: 18,
    headingMd: 20,
    headingLg: 24,
    xl: 28,
    greeting: 32
  },
  /** The space between letters, as a part of the text's size. */
  tracking: {
    metric: -0.025,
    display: -0.02,
    headingLg: -0.015,
    heading: -0.01,
    subhead: -0.005,
    caption: 0.01
  },
  lineHeight: { tight: 1.25, normal: 1.5, relaxed: 1.7 }
} as const

export const VESKORA_RADIUS = {
  sm: 6,
  md: 8,
  lg: 10,
  xl: 12,
  "2xl": 16,
  card: 18,
  "3xl": 20,
  group: 22,
  "4xl": 24,
  modal: 30,
  pill: 999
} as const

/** The colours of a card, which is lit from above. */
export const VESKORA_LA_CARD_STOPS: Readonly<Record<Appearance, Stops>> = {
  light: evenly(
    "#edf3fb",
    "#eef4fb",
    "#eff5fc",
    "#f1f6fc",
    "#f3f8fd",
    "#f6f9fd",
    "#f8fbfe",
    "#fafcfe",
    "#fcfdff",
    "#fdfeff",
    "#fefeff",
    "#ffffff",
    "#ffffff"
  ),
  dark: evenly(
    "#323947",
    "#313846",
    "#303745",
    "#2f3543",
    "#2d3441",
    "#2c323f",
    "#2a303d",
    "#292f3b",
    "#282e3a",
    "#282e39",
    "#272d38",
    "#272d38",
    "#272d38"
  )
}

/** The colours of the sky behind everything. */
export const VESKORA_LA_SKY_STOPS: Readonly<Record<Appearance, Stops>> = {
  light: [
    [0, "#e4eef9"],
    [0.34, "#eff3f8"],
    [0.74, "#f6f4ef"],
    [1, "#f7f4ee"]
  ],
  dark: [
    [0, "#181e29"],
    [0.46, "#14171d"],
    [1, "#121419"]
  ]
}

export const VESKORA_LA_TOKENS = {
  light: {
    fgPrimary: "#141619",
    fgSecondary: "#626d7a",
    fgMuted: "#8b95a2",
    inkAccent: "#18191c",
    inkAccentFg: "#ffffff",
    signal: "#2563eb",
    signalBright: "#0095ff",
    signalSoft: "rgba(0,149,255,0.10)",
    ok: "#15803d",
    okSoft: "rgba(21,128,61,0.11)",
    danger: "#c82828",
    dangerSoft: "rgba(220,38,38,0.09)",
    borderHairline: "rgba(17,24,39,0.07)",
    borderStrong: "rgba(17,24,39,0.13)",
    cardTop: "#edf3fb",
    cardBottom: "#ffffff",
    cardBorder: "rgba(15,23,42,0.09)",
    cardBtnBg: "rgba(17,24,39,0.055)",
    glassBg: "rgba(255,255,255,0.84)",
    glassBgStrong: "rgba(255,255,255,0.92)",
    glassBorder: "rgba(15,23,42,0.065)",
    outBg: "rgba(244,247,251,0.92)",
    userBubble: "#18191c",
    userBubbleFg: "#ffffff"
  },
  dark: {
    fgPrimary: "#f1f3f5",
    fgSecondary: "#a1aab7",
    fgMuted: "#828da0",
    inkAccent: "#e4eaf2",
    inkAccentFg: "#141619",
    signal: "#60a5fa",
    signalBright: "#4ea8ff",
    signalSoft: "rgba(78,168,255,0.15)",
    ok: "#4ade80",
    okSoft: "rgba(74,222,128,0.14)",
    danger: "#f87171",
    dangerSoft: "rgba(248,113,113,0.15)",
    borderHairline: "rgba(255,255,255,0.085)",
    borderStrong: "rgba(255,255,255,0.16)",
    cardTop: "#323947",
    cardBottom: "#272d38",
    cardBorder: "rgba(255,255,255,0.12)",
    cardBtnBg: "rgba(255,255,255,0.09)",
    glassBg: "rgba(30,34,42,0.82)",
    glassBgStrong: "rgba(36,41,50,0.92)",
    glassBorder: "rgba(255,255,255,0.11)",
    outBg: "rgba(255,255,255,0.05)",
    userBubble: "rgb(54,65,84)",
    userBubbleFg: "#f1f3f5"
  }
} as const
