import { createHash } from "node:crypto"
import {
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync
} from "node:fs"
import * as path from "node:path"
import { runPackage } from "./runProgram.ts"

export type BundlePlatform = "web" | "android"

const root = path.dirname(import.meta.dirname)

/** What ends up in the app, or decides how it is built. */
const INPUTS = ["contracts", "shared", "client-runtime", "mobile", "package-lock.json"]
const NO_INPUT = /^(?:node_modules|dist|android|ios|uniwind\.d\.ts|\..*|.*\.(?:test|bench|testing)\.tsx?)$/

/** A page that is open still loads parts of its own build, so the last few stay. */
const BUILDS_KEPT = 5

const hashInto = (hash: ReturnType<typeof createHash>, file: string): void => {
  if (statSync(file).isDirectory()) {
    for (const name of readdirSync(file).toSorted()) {
      if (!NO_INPUT.test(name)) hashInto(hash, path.join(file, name))
    }
  } else {
    hash.update(path.relative(root, file)).update("\0").update(readFileSync(file)).update("\0")
  }
}

const hashOfInputs = (): string => {
  const hash = createHash("sha256")
  for (const input of INPUTS) hashInto(hash, path.join(root, input))
  return hash.digest("hex").slice(0, 16)
}

const forgetOldBuilds = (folder: string): void => {
  const builds = readdirSync(folder)
    .filter((name) => !name.startsWith("latest"))
    .map((name) => path.join(folder, name))
    .map((build) => ({ build, usedAt: statSync(build, { throwIfNoEntry: false })?.mtimeMs ?? 0 }))
    .toSorted((a, b) => b.usedAt - a.usedAt)
  for (const { build } of builds.slice(BUILDS_KEPT)) rmSync(build, { recursive: true, force: true })
}

/**
 * Bundles the app unless these very sources were bundled before. Answers with the folder that holds
 * it, which never changes afterwards; "latest" beside it leads to the newest.
 */
export const bundle = async (platform: BundlePlatform): Promise<string> => {
  const builds = path.join(root, ".cache", platform)
  const built = path.join(builds, hashOfInputs())
  if (!existsSync(built)) {
    const unfinished = `${built}.${process.pid}`
    await runPackage("expo/bin/cli", ["export", "--platform", platform, "--output-dir", unfinished], {
      cwd: path.join(root, "mobile"),
      // Tests that watch the clock run meanwhile. Journeys wait for the browser's bundle, nothing for the phone's.
      niceness: platform === "web" ? 10 : 19,
      env: { EXPO_OFFLINE: "1", EXPO_NO_TELEMETRY: "1", CI: "1" }
    })
    if (existsSync(built)) rmSync(unfinished, { recursive: true })
    else renameSync(unfinished, built)
  }
  utimesSync(built, new Date(), new Date())
  const link = path.join(builds, `latest.${process.pid}`)
  symlinkSync(path.basename(built), link)
  renameSync(link, path.join(builds, "latest"))
  forgetOldBuilds(builds)
  return built
}
