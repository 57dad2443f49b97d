const { AndroidConfig, withAndroidManifest } = require("expo/config-plugins")

const CHANGES = [
  "colorMode",
  "density",
  "fontScale",
  "fontWeightAdjustment",
  "layoutDirection",
  "locale",
  "navigation",
  "touchscreen"
]

/**
 * When something about the phone changes, Android closes the app's activity and opens another, unless the app says that
 * it can follow the change. The other one begins at the first tab, so a foldable that is opened, a docked keyboard or
 * larger letters would take the lawyer away from what she reads. React Native follows all of them.
 */
module.exports = (config) =>
  withAndroidManifest(config, (edited) => {
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(edited.modResults)
    const followed = activity.$["android:configChanges"]?.split("|") ?? []
    activity.$["android:configChanges"] = [...new Set([...followed, ...CHANGES])].join("|")
    return edited
  })
