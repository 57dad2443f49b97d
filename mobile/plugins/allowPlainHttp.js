const { AndroidConfig, withAndroidManifest } = require("expo/config-plugins")

/**
 * A computer in the same local network is reached at its bare address, for which nobody issues certificates. Release
 * builds of Android refuse such connections unless the whole app allows them: addresses cannot be allowed by range.
 * All else the app talks to is named by an https address.
 */
module.exports = (config) =>
  withAndroidManifest(config, (edited) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(edited.modResults)
    application.$["android:usesCleartextTraffic"] = "true"
    return edited
  })
