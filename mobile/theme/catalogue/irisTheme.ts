import { completeTintedPalette } from "./palette"
import type { BuiltInTheme } from "./theme"

export const IRIS_THEME: BuiltInTheme = {
  id: "iris",
  label: "鸢尾",
  appearance: "light",
  colors: completeTintedPalette("light", {
    canvas: "0.976531 0.003855 303.226",
    toolbarBorder: "0.914882 0.022965 299.986",
    surfaceRaised: "0.953326 0.004536 307.676",
    surfaceOverlay: "0.936665 0.005041 310.132",
    textMuted: "0.543042 0.018894 325.652",
    border: "0.869608 0.018226 303.859",
    input: "0.834773 0.023405 303.676",
    accent: "0.525348 0.15373 294.176",
    secondary: "0.941387 0.014687 300.474",
    muted: "0.950194 0.011956 300.733",
    mutedForeground: "0.529955 0.022319 321.556",
    placeholder: "0.532177 0.019333 325.784",
    errorForeground: "0.509494 0.208583 28.513",
    errorSurface: "0.941043 0.019582 4.235",
    warningForeground: "0.549154 0.156188 45.359",
    warningSurface: "0.957054 0.016197 69.932",
    accentSurface: "0.914882 0.022965 299.986",
    messageSurface: "0.897143 0.028558 299.758",
    messageAction: "0.516084 0.185229 340.776",
    codeBackground: "0.95997 0.004338 306.542",
    sidebar: "0.941387 0.014687 300.474",
    sidebarControlSurface: "0.890512 0.0155 303.803"
  }),
  variants: {
    dark: completeTintedPalette("dark", {
      canvas: "0.225975 0.031062 293.741",
      toolbarBorder: "0.395417 0.085554 294.182",
      surfaceRaised: "0.335291 0.026008 296.394",
      surfaceOverlay: "0.386739 0.024023 297.509",
      textMuted: "0.640465 0.016197 304.171",
      border: "0.40874 0.058536 295.893",
      input: "0.46756 0.065775 296.265",
      accent: "0.671712 0.169136 293.929",
      secondary: "0.325405 0.063614 294.23",
      muted: "0.291515 0.05276 294.209",
      mutedForeground: "0.663321 0.025932 301.862",
      placeholder: "0.706249 0.014508 306.607",
      errorForeground: "0.702184 0.189226 22.228",
      errorSurface: "0.291658 0.054707 352.238",
      warningForeground: "0.829017 0.171221 81.038",
      warningSurface: "0.318952 0.033845 51.646",
      accentSurface: "0.372436 0.07841 294.204",
      messageSurface: "0.399975 0.086965 294.177",
      messageAction: "0.789904 0.130063 337.621",
      codeBackground: "0.281873 0.028308 295.193",
      sidebar: "0.266743 0.044689 294.138",
      sidebarControlSurface: "0.399977 0.035678 297.031"
    })
  },
  sidebarArtwork: true
}
