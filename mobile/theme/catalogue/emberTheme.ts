import { completeTintedPalette } from "./palette"
import type { BuiltInTheme } from "./theme"

export const EMBER_THEME: BuiltInTheme = {
  id: "ember",
  label: "炉火",
  appearance: "light",
  colors: completeTintedPalette("light", {
    canvas: "0.976527 0.002685 60.725",
    toolbarBorder: "0.916502 0.01832 49.597",
    surfaceRaised: "0.953321 0.002701 42.266",
    surfaceOverlay: "0.936659 0.002879 29.96",
    textMuted: "0.543023 0.017316 331.964",
    border: "0.870631 0.013204 39.431",
    input: "0.836213 0.017153 38.661",
    accent: "0.552831 0.129438 44.656",
    secondary: "0.942267 0.01151 50.785",
    muted: "0.950842 0.009273 51.528",
    mutedForeground: "0.530413 0.018453 341.181",
    placeholder: "0.532339 0.017796 331.748",
    errorForeground: "0.509494 0.208583 28.513",
    errorSurface: "0.941094 0.019938 19.375",
    warningForeground: "0.549154 0.156188 45.359",
    warningSurface: "0.957148 0.020843 76.702",
    accentSurface: "0.916502 0.01832 49.597",
    messageSurface: "0.899296 0.022939 49.163",
    messageAction: "0.516323 0.161628 24.82",
    codeBackground: "0.959965 0.002668 47.512",
    sidebar: "0.942267 0.01151 50.785",
    sidebarControlSurface: "0.891332 0.011179 40.596"
  }),
  variants: {
    dark: completeTintedPalette("dark", {
      canvas: "0.245899 0.019144 42.044",
      toolbarBorder: "0.442681 0.0608 50.795",
      surfaceRaised: "0.351262 0.01565 37.592",
      surfaceOverlay: "0.401111 0.014308 34.896",
      textMuted: "0.654017 0.009505 13.287",
      border: "0.44099 0.040202 48.807",
      input: "0.503003 0.045721 49.44",
      accent: "0.762174 0.124117 52.082",
      secondary: "0.361499 0.044052 49.515",
      muted: "0.322144 0.03574 48.309",
      mutedForeground: "0.692479 0.015227 30.963",
      placeholder: "0.723533 0.008741 4.515",
      errorForeground: "0.702184 0.189226 22.228",
      errorSurface: "0.310955 0.059624 24.334",
      warningForeground: "0.829017 0.171221 81.038",
      warningSurface: "0.339137 0.055638 66.911",
      accentSurface: "0.416048 0.055354 50.484",
      messageSurface: "0.447961 0.061874 50.849",
      messageAction: "0.747955 0.135578 29.432",
      codeBackground: "0.299662 0.017229 39.973",
      sidebar: "0.293349 0.029554 46.882",
      sidebarControlSurface: "0.420227 0.022893 43.226"
    })
  },
  sidebarArtwork: true
}
