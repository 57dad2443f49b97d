import type { ThemeAppearance, ThemeColorRole, ThemeColors } from "./theme"

/** The roles that take the colour of another one, in every built-in theme. */
const FOLLOWING_ROLES = {
  chrome: "canvas",
  toolbar: "canvas",
  text: "toolbarForeground",
  secondaryLabel: "textMuted",
  messageActionForeground: "accentForeground",
  messageActionHover: "messageAction",
  toolbarControl: "sidebarControlSurface",
  toolbarControlForeground: "toolbarForeground",
  toolbarControlHover: "muted",
  focus: "accent",
  update: "accent",
  updateForeground: "accentSurfaceForeground",
  updateSurface: "accentSurface",
  sidebarForeground: "toolbarForeground",
  sidebarMutedForeground: "textMuted",
  sidebarRowHover: "muted",
  sidebarRowActive: "secondary",
  sidebarRowSelected: "accentSurface",
  sidebarBorder: "border",
  terminalBackground: "codeBackground",
  terminalForeground: "codeForeground",
  terminalCursor: "accent",
  terminalSelection: "accentSurface",
  terminalScrollbar: "border",
  terminalScrollbarHover: "input"
} as const satisfies Partial<Record<ThemeColorRole, ThemeColorRole>>

type FollowingRole = keyof typeof FOLLOWING_ROLES

/** The roles whose colours each theme sets itself. */
type Palette = Readonly<Record<Exclude<ThemeColorRole, FollowingRole>, string>>

/** Adds the roles that follow another one. The palette's colours are taken as they are written, such as "#141619". */
export const withFollowingRoles = (palette: Palette): ThemeColors => {
  const following: Partial<Record<FollowingRole, string>> = {}
  for (const [role, source] of Object.entries(FOLLOWING_ROLES))
    following[role as FollowingRole] = palette[source]
  return { ...palette, ...following } as ThemeColors
}

/** Like `withFollowingRoles`, for colours given as lightness, chroma and hue, as in "0.98 0.01 325". */
export const completePalette = (palette: Palette): ThemeColors =>
  withFollowingRoles(
    Object.fromEntries(Object.entries(palette).map(([role, lch]) => [role, `oklch(${lch})`])) as Palette
  )

/** What the four tinted themes have in common: the ink on their surfaces and the signal colours. */
const TINTED_INK = {
  light: {
    toolbarForeground: "0.222003 0.03479 328.979",
    accentForeground: "0.990339 0.008411 325.64",
    error: "0.637823 0.237287 25.436",
    warning: "0.772406 0.172798 65.367"
  },
  dark: {
    toolbarForeground: "0.990339 0.008411 325.64",
    accentForeground: "0.222003 0.03479 328.979",
    error: "0.655108 0.221148 23.473",
    warning: "0.772406 0.172798 65.367"
  }
} as const

type TintedPalette = Omit<
  Palette,
  | keyof (typeof TINTED_INK)["light"]
  | "surface"
  | "secondaryForeground"
  | "accentSurfaceForeground"
  | "messageForeground"
  | "codeForeground"
  | "iconMuted"
>

export const completeTintedPalette = (appearance: ThemeAppearance, palette: TintedPalette): ThemeColors => {
  const ink = TINTED_INK[appearance]
  return completePalette({
    ...ink,
    ...palette,
    surface: palette.canvas,
    secondaryForeground: ink.toolbarForeground,
    accentSurfaceForeground: ink.toolbarForeground,
    messageForeground: ink.toolbarForeground,
    codeForeground: ink.toolbarForeground,
    iconMuted: palette.textMuted
  })
}
