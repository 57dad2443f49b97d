const { readFile, writeFile } = require("node:fs/promises")
const { join } = require("node:path")
const { CodeGenerator, withDangerousMod } = require("expo/config-plugins")

/**
 * Expo makes an error's code of the name of its class, and release builds shorten such names: "ERR_PICKER_CANCELLED"
 * would be "ERR_A7" there, for which no code looks.
 */
const RULE = "-keepnames class * extends expo.modules.kotlin.exception.CodedException"

module.exports = (config) =>
  withDangerousMod(config, [
    "android",
    async (edited) => {
      const file = join(edited.modRequest.platformProjectRoot, "app/proguard-rules.pro")
      const { contents } = CodeGenerator.mergeContents({
        src: await readFile(file, "utf8"),
        newSrc: RULE,
        tag: "error-names",
        anchor: /^/,
        offset: 0,
        comment: "#"
      })
      await writeFile(file, contents)
      return edited
    }
  ])
