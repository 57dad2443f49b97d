const path = require("node:path")
const { default: DeltaCalculator } = require("@expo/metro/metro/DeltaBundler/DeltaCalculator")
const { getDefaultConfig } = require("expo/metro-config")
const { withUniwindConfig } = require("uniwind/metro")
const configure = require("./app.config")
const { expo } = require("./app.json")

// The style sheet has the classes of all files. But the bundler reads it anew only if a file of the same bundle has changed, and most
// screens have bundles of their own. So whichever file changes while one edits, the sheet counts as changed, too.
const sheetFile = path.resolve(__dirname, "global.css")
const { _getChangedDependencies } = DeltaCalculator.prototype
DeltaCalculator.prototype._getChangedDependencies = function (modifiedFiles, ...others) {
  const sheet = this.getGraph().dependencies.get(sheetFile)
  if (sheet !== undefined && modifiedFiles.size > 0) {
    modifiedFiles.add(sheetFile)
    // With a key, the bundler would take a sheet of the same text for the same sheet.
    sheet.unstable_transformResultKey = null
  }
  return _getChangedDependencies.call(this, modifiedFiles, ...others)
}

const config = getDefaultConfig(__dirname)

// The app for browsers contains its configuration. Without this line, it could get that of an earlier build.
config.cacheVersion += JSON.stringify(configure({ config: expo }))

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

// The only list of early scripts that browsers get too. For phones, the file has no code.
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
  // The components for browsers import two of their own modules by these names.
  "../../modules/createDOMProps": "./platform/screen/hintsInBrowser.js",
  "../../modules/forwardedProps": "./platform/screen/propsInBrowser.js",
  // With EMPTY_PAGE, the build has only the libraries: the app's start is compared with it.
  ...(process.env.EMPTY_PAGE && { "./start/Start": "./start/EmptyPage.tsx" })
}

// With BARE_ENGINE, the script runs in the phones' engine alone, without React Native.
if (process.env.BARE_ENGINE) withUniwind.serializer.getModulesRunBeforeMainModule = () => []

const { resolveRequest } = withUniwind.resolver
withUniwind.resolver.resolveRequest = (context, name, platform) =>
  platform === "web" && Object.hasOwn(inBrowser, name)
    ? { type: "sourceFile", filePath: require.resolve(inBrowser[name]) }
    : (resolveRequest ?? context.resolveRequest)(context, name, platform)

module.exports = withUniwind
