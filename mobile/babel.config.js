module.exports = (api) => {
  api.cache(true)
  // Fails on a component that the compiler does not understand. Otherwise it is skipped silently, and drawn anew each time.
  return { presets: [["babel-preset-expo", { "react-compiler": { panicThreshold: "all_errors" } }]] }
}
