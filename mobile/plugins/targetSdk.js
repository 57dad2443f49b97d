const { AndroidConfig, withGradleProperties } = require("expo/config-plugins")

/**
 * The version of Android whose rules the app says it knows; Expo would raise it with one of its own versions. By those of
 * 37, no app reaches the local network without a permission, and no computer there could be connected any more. Whoever
 * raises this declares `android.permission.ACCESS_LOCAL_NETWORK` in app.json, and asks for it before the app connects to
 * a computer by its address.
 */
const TARGET_SDK = "36"

module.exports = (config) =>
  withGradleProperties(config, (edited) => {
    AndroidConfig.BuildProperties.updateAndroidBuildProperty(
      edited.modResults,
      "android.targetSdkVersion",
      TARGET_SDK
    )
    return edited
  })
