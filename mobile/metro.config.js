const { getDefaultConfig } = require("expo/metro-config")
const { withUniwindConfig } = require("uniwind/metro")

const config = getDefaultConfig(__dirname)

// Besides "light" and "dark": mobile/theme/colours/stylingThemes.ts holds the same names.
const extraThemes = ["orvel-chat", "grove", "ocean", "ember", "iris"].flatMap((id) => [
  `${id}-light`,
  `${id}-dark`
])

// The browser's database engine is a WebAssembly file that is fetched like an image.
config.resolver.assetExts.push("wasm")

module.exports = withUniwindConfig(config, {
  cssEntryFile: "./global.css",
  extraThemes,
  dtsFile: "./uniwind.d.ts"
})
