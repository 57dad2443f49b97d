/**
 * Cuts the typeface in which pleadings are set down to the characters that they use, into mobile/theme/serif. Run it
 * after a change of the characters below:
 *
 *     node scripts/cutSerifFonts.ts
 *
 * The whole typeface has 15 MB for each weight. It is fetched for this run only, as is what cuts it. Its licence stands
 * beside the result.
 */
import { readFileSync, writeFileSync } from "node:fs"
import { createRequire } from "node:module"
import { join } from "node:path"
import { withPackages } from "./withPackages.ts"

const PACKAGES = ["@expo-google-fonts/noto-serif-sc@0.4.3", "subset-font@2.9.0"]

const WEIGHTS = { Regular: "400Regular", SemiBold: "600SemiBold" }

/** Browsers read the packed form, phones do not. */
const FORMS = { ttf: "sfnt", woff2: "woff2" }

/** Marks that the standard lacks, and letters that are frequent in the names of people. */
const ALSO =
  "〇•–−≈€“”‘’—…☐☑✓喆玥堃镕珺昇祎瑄璟玙禛淼犇鑫垚骉麒婳嫣妤姝婕嬿翀翯翾烨焜煊煦燊炘晞晔暐曈昉旸珩玮琤瑀瑜璠璐璇钰钺锜铖镔沄泓浟涵滢潆濛芃苡莜菡蓁薏蘅"

/** What the standard of 1980 holds: marks, and the 6763 characters of nearly every text. */
const standardCharacters = (): string => {
  const decoder = new TextDecoder("gb2312")
  const characters = new Set<string>()
  for (let row = 0xa1; row <= 0xf7; row++) {
    for (let cell = 0xa1; cell <= 0xfe; cell++) characters.add(decoder.decode(Uint8Array.of(row, cell)))
  }
  return [...characters].filter((character) => character.length === 1 && character !== "\ufffd").join("")
}

const LATIN = Array.from({ length: 95 }, (_, index) => String.fromCharCode(32 + index)).join("")

type Subset = (
  font: Buffer,
  characters: string,
  options: { readonly targetFormat: string }
) => Promise<Buffer>

await withPackages(PACKAGES, async (folder) => {
  const { default: subset } = (await import(
    createRequire(join(folder, "subset-font")).resolve("subset-font")
  )) as { readonly default: Subset }
  for (const [weight, name] of Object.entries(WEIGHTS)) {
    const file = `@expo-google-fonts/noto-serif-sc/${name}/NotoSerifSC_${name}.ttf`
    const font = readFileSync(join(folder, file))
    for (const [ending, targetFormat] of Object.entries(FORMS)) {
      const cut = await subset(font, standardCharacters() + LATIN + ALSO, { targetFormat })
      writeFileSync(
        join(import.meta.dirname, `../mobile/theme/serif/VeskoraSerifV2-${weight}.${ending}`),
        cut
      )
    }
  }
})
