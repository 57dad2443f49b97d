const { getDefaultConfig } = require("expo/metro-config")
const { withUniwindConfig } = require("uniwind/metro")

const config = getDefaultConfig(__dirname)

// The browser's database engine is a WebAssembly file that is fetched like an image.
config.resolver.assetExts.push("wasm")

module.exports = withUniwindConfig(config, {
  cssEntryFile: "./global.css",
  dtsFile: "./uniwind.d.ts"
})
