import { createHash } from "node:crypto"
import {
  existsSync,
  globSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync
} from "node:fs"
import { createRequire } from "node:module"
import * as path from "node:path"
import { runPackage, runProgram } from "./runProgram.ts"

/** The app for browsers or for Android, or the page that the start of the app is measured against. */
type Target = "web" | "android" | "empty-page"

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

const configure = createRequire(import.meta.url)("../mobile/app.config.js")

const hashOfInputs = (): string => {
  const hash = createHash("sha256")
  // Settings that were given in the environment, such as which service has the icons of sites.
  hash.update(JSON.stringify(configure({ config: {} })))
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

/** Lists all scripts, for a page that fetches the rest of them once it has shown something. */
const writeScriptsList = (built: string): void => {
  const scripts = globSync("_expo/static/js/web/*.js", { cwd: built }).map((file) => `/${file}`)
  writeFileSync(path.join(built, "scripts.json"), JSON.stringify(scripts))
}

/**
 * Browsers read each function twice, first to skip it and then to run it. This line has them compile the first scripts
 * whole, while those are still arriving, in place of holding up the first picture with it. Some browsers ignore it.
 */
const COMPILE_AT_ONCE = "//# allFunctionsCalledOnLoad\n"

const compileFirstScriptsAtOnce = (built: string): void => {
  const page = readFileSync(path.join(built, "index.html"), "utf8")
  for (const [, script = ""] of page.matchAll(/<script src="\/(_expo\/[^"]+)"/g)) {
    const file = path.join(built, script)
    writeFileSync(file, COMPILE_AT_ONCE + readFileSync(file, "utf8"))
  }
}

/**
 * Bundles the target, unless these very sources were bundled before. Answers with the folder that holds the bundle, which never
 * changes afterwards; "latest" beside it leads to the newest.
 */
export const bundle = async (target: Target): Promise<string> => {
  const builds = path.join(root, ".cache", target)
  const built = path.join(builds, hashOfInputs())
  if (!existsSync(built)) {
    const unfinished = `${built}.${process.pid}`
    const args = [
      "export",
      "--platform",
      target === "android" ? "android" : "web",
      "--no-bytecode",
      // Bytecode has no use for short names, and a release is made without them too.
      ...(target === "android" ? ["--no-minify"] : []),
      "--output-dir",
      unfinished
    ]
    await runPackage("expo/bin/cli", args, {
      cwd: path.join(root, "mobile"),
      // Gives way to the tests with time limits that run meanwhile, the bundle for Android most of all.
      niceness: target === "web" ? 10 : 19,
      env: {
        EXPO_OFFLINE: "1",
        EXPO_NO_TELEMETRY: "1",
        CI: "1",
        ...(target === "empty-page" && { EMPTY_PAGE: "1" })
      }
    })
    if (target === "web") writeScriptsList(unfinished)
    if (target !== "android") compileFirstScriptsAtOnce(unfinished)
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

/** The one file that the app for Android consists of, before it is made into bytecode. */
export const phoneBundle = async (): Promise<string> => {
  const [file] = globSync(path.join(await bundle("android"), "_expo/static/js/android/*.js"))
  if (file === undefined) throw new Error("The bundler wrote no app for Android.")
  return file
}

const COMPILERS: Readonly<Partial<Record<NodeJS.Platform, string>>> = {
  darwin: "osx-bin/hermesc",
  linux: "linux64-bin/hermesc",
  win32: "win64-bin/hermesc.exe"
}

export const PHONE_COMPILER = path.join(
  root,
  "node_modules/hermes-compiler/hermesc",
  COMPILERS[process.platform] ?? ""
)

/** Makes bytecode of a script, as a release does unless the options say otherwise. */
export const compileForPhone = (
  source: string,
  bytecode: string,
  options: ReadonlyArray<string> = ["-O"]
): Promise<string> =>
  runProgram(PHONE_COMPILER, ["-emit-binary", ...options, "-w", "-out", bytecode, source], { niceness: 19 })

/** Compiles the app for Android, which finds what the phone's engine cannot read. */
export const compilePhoneBundle = async (): Promise<void> => {
  const source = await phoneBundle()
  const bytecode = source.replace(/js$/, "hbc")
  if (existsSync(bytecode)) return
  const unfinished = `${bytecode}.${process.pid}`
  await compileForPhone(source, unfinished)
  renameSync(unfinished, bytecode)
}
