import { completeTintedPalette } from "./palette"
import type { BuiltInTheme } from "./theme"

export const GROVE_THEME: BuiltInTheme = {
  id: "grove",
  label: "松林",
  appearance: "light",
  colors: completeTintedPalette("light", {
    canvas: "0.972369 0.005497 157.15",
    toolbarBorder: "0.909438 0.021521 164.612",
    surfaceRaised: "0.949276 0.004496 159.002",
    surfaceOverlay: "0.932695 0.003778 160.944",
    textMuted: "0.540472 0.014944 326.176",
    border: "0.864831 0.01312 167.255",
    input: "0.829746 0.016084 168.234",
    accent: "0.523295 0.112292 158.089",
    secondary: "0.936464 0.014601 163.554",
    muted: "0.945455 0.012308 162.879",
    mutedForeground: "0.527266 0.012309 320.683",
    placeholder: "0.529681 0.01551 326.299",
    errorForeground: "0.509494 0.208583 28.513",
    errorSurface: "0.936968 0.014243 26.295",
    warningForeground: "0.545036 0.155019 45.359",
    warningSurface: "0.953175 0.02009 93.379",
    accentSurface: "0.909438 0.021521 164.612",
    messageSurface: "0.891377 0.026164 164.929",
    messageAction: "0.535028 0.106403 77.549",
    codeBackground: "0.955888 0.004783 158.391",
    sidebar: "0.936464 0.014601 163.554",
    sidebarControlSurface: "0.88585 0.011734 166.331"
  }),
  variants: {
    dark: completeTintedPalette("dark", {
      canvas: "0.260865 0.02152 162.75",
      toolbarBorder: "0.464636 0.066083 158.72",
      surfaceRaised: "0.363192 0.016572 165.32",
      surfaceOverlay: "0.411828 0.014378 166.627",
      textMuted: "0.666747 0.004239 187.292",
      border: "0.457475 0.044046 160.971",
      input: "0.519849 0.049896 160.863",
      accent: "0.796228 0.133058 157.319",
      secondary: "0.380487 0.048313 159.608",
      muted: "0.339728 0.039456 160.274",
      mutedForeground: "0.715427 0.010896 171.428",
      placeholder: "0.739243 0.002222 223.225",
      errorForeground: "0.704237 0.187511 22.228",
      errorSurface: "0.312773 0.02923 32.121",
      warningForeground: "0.829017 0.171221 81.038",
      warningSurface: "0.345524 0.046882 99.736",
      accentSurface: "0.437021 0.060312 158.962",
      messageSurface: "0.470111 0.067221 158.676",
      messageAction: "0.791603 0.129713 83.299",
      codeBackground: "0.312979 0.018942 164.082",
      sidebar: "0.309925 0.032827 160.944",
      sidebarControlSurface: "0.432727 0.024549 163.654"
    })
  },
  sidebarArtwork: true
}
