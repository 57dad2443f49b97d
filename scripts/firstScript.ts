import { existsSync } from "node:fs"
import type { Import } from "./imports.ts"

/**
 * What draws the first picture is loaded and evaluated before anything else, on phones too. It may use these alone, so
 * that start-up stays as it is while the app grows; everything else belongs behind the `import()` in mobile/start.
 */
const MAY_USE = new Set([
  "@material/material-color-utilities",
  "expo",
  "expo-blur",
  "expo-linking",
  "expo-secure-store",
  "expo-status-bar",
  "expo-system-ui",
  "react",
  "react-dom",
  "react-native",
  "react-native-safe-area-context",
  "react-native-svg",
  "uniwind"
])
const MOST_FILES = 100

/** Files that are made for the first picture. Whatever else they use is made for the whole app. */
const DRAWN_FIRST = /^mobile\/(?:index\.ts$|start\/|workbench\/drawnFirst\/)/

type Imports = ReadonlyMap<string, ReadonlyArray<Import>>

const loadedWith = (file: string, imports: Imports) =>
  [file, file.replace(/\.(tsx?)$/, ".web.$1")].flatMap((half) =>
    (imports.get(half) ?? [])
      .filter(({ isLoadedAtOnce }) => isLoadedAtOnce)
      .map(({ line, to }) => ({ half, line, to }))
  )

/** The shortest chain of imports from a module to one that the first picture may not use. Both are in it. */
const wayToTooMuch = (module: string, imports: Imports): ReadonlyArray<string> | undefined => {
  const ways: Array<ReadonlyArray<string>> = [[module]]
  const seen = new Set([module])
  for (const way of ways) {
    const last = way.at(-1)!
    if (!imports.has(last)) {
      if (MAY_USE.has(last) || existsSync(last)) continue
      return way
    }
    for (const { to } of loadedWith(last, imports)) {
      if (!seen.has(to)) ways.push([...way, to])
      seen.add(to)
    }
  }
  return undefined
}

/**
 * Why the first picture would have to wait: one sentence for each file with a wrong import, however many views use that
 * file.
 */
export const firstScriptRefusals = (imports: Imports): ReadonlyArray<string> => {
  const refusals = new Map<string, string>()
  const included = new Set(["mobile/index.ts"])
  for (const file of included) {
    for (const { half, line, to } of loadedWith(file, imports)) {
      const way = DRAWN_FIRST.test(to) ? undefined : wayToTooMuch(to, imports)
      if (way === undefined) {
        if (imports.has(to)) included.add(to)
        continue
      }
      const culprit = way.at(-2) ?? half
      if (refusals.has(culprit)) continue
      refusals.set(
        culprit,
        `${half}:${line}  This is drawn before the app has loaded, which ${way.join(" → ")} would hold up.`
      )
    }
  }
  if (refusals.size === 0 && included.size > MOST_FILES)
    return [`${included.size} files of ours are loaded before the first picture; ${MOST_FILES} are allowed.`]
  return [...refusals.values()]
}
