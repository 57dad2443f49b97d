const { withAndroidManifest } = require("expo/config-plugins")

const WRITE = "android.permission.WRITE_EXTERNAL_STORAGE"
const ANDROID_9 = "28"

/**
 * Up to Android 9, a photograph for the app goes through the storage that all apps share. Later phones would only list a
 * permission that nothing uses.
 */
module.exports = (config) =>
  withAndroidManifest(config, (edited) => {
    for (const { $: permission } of edited.modResults.manifest["uses-permission"] ?? []) {
      if (permission["android:name"] === WRITE) permission["android:maxSdkVersion"] = ANDROID_9
    }
    return edited
  })
