/**
 * Cuts the app's own typefaces down to the characters that are needed: the one in which pleadings are set, into
 * mobile/theme/serif, and the steward's, into mobile/theme/sans. Run it after a change of the characters below:
 *
 *     npx node scripts/cutFonts.ts
 *
 * Whole, they have up to 15 MB for each weight. They are fetched for this run only, as is what cuts them. Their licences
 * stand beside the results.
 */
import { readFileSync, writeFileSync } from "node:fs"
import { createRequire } from "node:module"
import { join } from "node:path"
import { withPackages } from "./withPackages.ts"

const TYPEFACES = [
  {
    source: "noto-serif-sc",
    sourceName: "NotoSerifSC",
    result: "serif/VeskoraSerifV2",
    weights: { Regular: "400Regular", SemiBold: "600SemiBold" },
    without: ""
  },
  {
    source: "noto-sans-sc",
    sourceName: "NotoSansSC",
    result: "sans/VeskoraSansV1",
    weights: { Medium: "500Medium", SemiBold: "600SemiBold" },
    // This typeface draws both of them wide and in the middle of the line. The app has "·" between parts and "…" where a
    // text is cut off, so the system's own take their place.
    without: "·…"
  }
]

const PACKAGES = [...TYPEFACES.map(({ source }) => `@expo-google-fonts/${source}@0.4.3`), "subset-font@2.9.0"]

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
  const needed = [...standardCharacters(), ...LATIN, ...ALSO]
  for (const { result, source, sourceName, weights, without } of TYPEFACES) {
    const characters = needed.filter((character) => !without.includes(character)).join("")
    for (const [weight, name] of Object.entries(weights)) {
      const file = `@expo-google-fonts/${source}/${name}/${sourceName}_${name}.ttf`
      const font = readFileSync(join(folder, file))
      for (const [ending, targetFormat] of Object.entries(FORMS)) {
        const cut = await subset(font, characters, { targetFormat })
        writeFileSync(join(import.meta.dirname, `../mobile/theme/${result}-${weight}.${ending}`), cut)
      }
    }
  }
})
