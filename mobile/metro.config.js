const { getDefaultConfig } = require("expo/metro-config")
const { withUniwindConfig } = require("uniwind/metro")

const config = getDefaultConfig(__dirname)

// Besides "light" and "dark": mobile/theme/colours/stylingThemes.ts holds the same names.
const extraThemes = ["orvel-chat", "grove", "ocean", "ember", "iris", "steward"].flatMap((id) => [
  `${id}-light`,
  `${id}-dark`
])

// The browser's database engine is a WebAssembly file that is fetched like an image.
config.resolver.assetExts.push("wasm")

const { getPolyfills } = config.serializer
config.serializer.getPolyfills = (options) =>
  options.platform === "web"
    ? getPolyfills(options)
    : [require.resolve("./platform/device/missingInEngine.ts"), ...getPolyfills(options)]

// The only list that browsers also get. For phones the file is empty.
config.serializer.polyfillModuleNames.push(require.resolve("./platform/device/oneWindow.ts"))

const withUniwind = withUniwindConfig(config, {
  cssEntryFile: "./global.css",
  extraThemes,
  dtsFile: "./uniwind.d.ts"
})

const inBrowser = {
  // The styling library gets its colours from the browser, not from a library of 109 KB.
  culori: "./platform/screen/culoriInBrowser.js",
  // The message field knows no programming languages.
  "@codemirror/language": "./composer/editor/noLanguage.js",
  // By these names the components for browsers ask for two modules of their own.
  "../../modules/createDOMProps": "./platform/screen/hintsInBrowser.js",
  "../../modules/forwardedProps": "./platform/screen/propsInBrowser.js",
  // A build of nothing but the libraries, to measure the app's start against.
  ...(process.env.EMPTY_PAGE && { "./start/Start": "./start/EmptyPage.tsx" })
}

// A program for the phone's engine alone, in which nothing of React Native is there.
if (process.env.BARE_ENGINE) withUniwind.serializer.getModulesRunBeforeMainModule = () => []

const { resolveRequest } = withUniwind.resolver
withUniwind.resolver.resolveRequest = (context, name, platform) =>
  platform === "web" && Object.hasOwn(inBrowser, name)
    ? { type: "sourceFile", filePath: require.resolve(inBrowser[name]) }
    : (resolveRequest ?? context.resolveRequest)(context, name, platform)

module.exports = withUniwind
