const { AndroidConfig, withGradleProperties } = require("expo/config-plugins")

/**
 * The version of Android that the app is made for; a newer Expo would raise it by itself. From 37 on, an app needs a permission
 * to reach computers in the local network. Before you raise this, declare `android.permission.ACCESS_LOCAL_NETWORK` in app.json,
 * and ask the user for it before the app connects to a computer by its address.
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
