import { completeTintedPalette } from "./palette"
import type { BuiltInTheme } from "./theme"

export const OCEAN_THEME: BuiltInTheme = {
  id: "ocean",
  label: "沧海",
  appearance: "light",
  colors: completeTintedPalette("light", {
    canvas: "0.974199 0.002856 241.597",
    toolbarBorder: "0.91295 0.018827 241.836",
    surfaceRaised: "0.951058 0.002962 258.339",
    surfaceOverlay: "0.934442 0.003181 269.1",
    textMuted: "0.541555 0.017468 323.531",
    border: "0.867646 0.013482 252.362",
    input: "0.832939 0.017389 252.598",
    accent: "0.536684 0.120219 247.01",
    secondary: "0.939254 0.01193 241.729",
    muted: "0.948004 0.009649 241.695",
    mutedForeground: "0.528741 0.01828 313.823",
    placeholder: "0.530733 0.01795 323.79",
    errorForeground: "0.509494 0.208583 28.513",
    errorSurface: "0.938747 0.016377 7.186",
    warningForeground: "0.546927 0.155556 45.359",
    warningSurface: "0.954846 0.016009 81.731",
    accentSurface: "0.91295 0.018827 241.836",
    messageSurface: "0.895373 0.023469 241.913",
    messageAction: "0.493961 0.08175 201.584",
    codeBackground: "0.957684 0.002906 253.68",
    sidebar: "0.939254 0.01193 241.729",
    sidebarControlSurface: "0.888479 0.011475 251.638"
  }),
  variants: {
    dark: completeTintedPalette("dark", {
      canvas: "0.242641 0.024125 250.573",
      toolbarBorder: "0.439946 0.0561 243.479",
      surfaceRaised: "0.348439 0.019942 253.696",
      surfaceOverlay: "0.398517 0.018232 255.72",
      textMuted: "0.652227 0.01149 273.31",
      border: "0.438653 0.039496 245.44",
      input: "0.500905 0.043574 244.781",
      accent: "0.758933 0.105833 241.548",
      secondary: "0.358725 0.043145 244.911",
      muted: "0.319287 0.036766 246.065",
      mutedForeground: "0.691936 0.016294 261.588",
      placeholder: "0.721641 0.010192 281.271",
      errorForeground: "0.702184 0.189226 22.228",
      errorSurface: "0.298933 0.036443 350.094",
      warningForeground: "0.829017 0.171221 81.038",
      warningSurface: "0.329449 0.028712 84.495",
      accentSurface: "0.413315 0.051874 243.855",
      messageSurface: "0.445224 0.056936 243.413",
      messageAction: "0.793363 0.105022 199.893",
      codeBackground: "0.29661 0.021883 251.968",
      sidebar: "0.290387 0.032043 247.274",
      sidebarControlSurface: "0.417822 0.02535 250.162"
    })
  },
  sidebarArtwork: true
}
