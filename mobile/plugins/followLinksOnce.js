const { CodeGenerator, withMainActivity } = require("expo/config-plugins")

/**
 * Android keeps the link that started the app, and hands it over again whenever it has closed the app in the meantime. Somebody who
 * has once scanned a computer's QR code with the phone's own camera would find the app's scanner each time she comes back.
 */
const FORGET_OLD_LINK = `\
    val comesBack = (intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (savedInstanceState != null || comesBack) intent.data = null`

module.exports = (config) =>
  withMainActivity(config, (edited) => {
    const { contents } = CodeGenerator.mergeContents({
      src: edited.modResults.contents,
      newSrc: FORGET_OLD_LINK,
      tag: "old-link",
      // The libraries read the link in `super.onCreate`.
      anchor: /super\.onCreate\(/,
      offset: 0,
      comment: "//"
    })
    edited.modResults.contents = contents
    return edited
  })
