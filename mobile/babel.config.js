module.exports = (api) => {
  api.cache(true)
  // The compiler leaves out a component that it does not understand, which is then drawn anew each time. It shall say so.
  return { presets: [["babel-preset-expo", { "react-compiler": { panicThreshold: "all_errors" } }]] }
}
