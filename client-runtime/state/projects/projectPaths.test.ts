import { expect, it } from "vitest"
import {
  findProjectByPath,
  inferProjectTitleFromPath,
  isExplicitRelativePath,
  isUnsupportedWindowsProjectPath,
  isWindowsDrivePath,
  normalizeProjectPathForComparison,
  normalizeProjectPathForDispatch,
  resolveProjectPathForDispatch
} from "./projectPaths.ts"

const raw = String.raw

it("knows a drive and a relative path by their beginning", () => {
  expect(["C:", "c:/x", raw`C:\x`, "C:x", "/c:/"].map(isWindowsDrivePath)).toEqual([
    true,
    true,
    true,
    false,
    false
  ])
  expect([".", "..", "./a", raw`..\a`, ".a", "...", "a/.."].map(isExplicitRelativePath)).toEqual([
    ...Array(4).fill(true),
    ...Array(3).fill(false)
  ])
})

it.each([
  ["C:/Cases", "darwin", true],
  [raw`\\srv\share`, "linux", true],
  [raw`C:\Cases`, "Windows", false],
  ["/cases", "darwin", false]
])("%s on %s is of another system: %s", (path, platform, expected) => {
  expect(isUnsupportedWindowsProjectPath(path, platform)).toBe(expected)
})

it.each([
  [" /home/u/ ", "/home/u"],
  [raw`/home/u` + "\\", raw`/home/u` + "\\"],
  ["C:/", "C:/"],
  ["C:", "C:\\"],
  ["C:\\\\", "C:\\"],
  ["C:/Users/X/", "C:/Users/X"],
  ["///", "///"],
  ["\\\\", "\\\\"]
])("sends %j as %j", (path, expected) => {
  expect(normalizeProjectPathForDispatch(path)).toBe(expected)
})

it.each([
  ["C:/Users/X/", raw`c:\users\x`],
  [raw`\\Srv\Share\A`, raw`\\srv\share\a`],
  ["/Home/", "/Home"]
])("compares %j as %j", (path, expected) => {
  expect(normalizeProjectPathForComparison(path)).toBe(expected)
})

it.each([
  ["../x", "/home/u/proj", "/home/u/x"],
  ["../../..", "/a", "/"],
  ["..", "C:\\", "C:\\"],
  [raw`..\y`, raw`C:\a\b`, raw`C:\a\y`],
  ["./z", raw`\\srv\share`, raw`\\srv\share\z`],
  ["..", raw`\\srv\share\a`, raw`\\srv\share`],
  ["sub/", "/a", "sub"],
  ["../x", undefined, "../x"],
  ["../x", "a/b", "../x"]
])("resolves %j against %j to %j", (path, base, expected) => {
  expect(resolveProjectPathForDispatch(path, base)).toBe(expected)
})

it.each([
  ["/home/u/张三 合同纠纷/", "张三 合同纠纷"],
  ["C:", "C:\\"],
  ["/", "/"],
  [raw`\\srv\share`, raw`\\srv\share`],
  [raw`a\b/c`, "c"],
  ["", ""]
])("calls the case in %j %j", (path, title) => {
  expect(inferProjectTitleFromPath(path)).toBe(title)
})

it("finds a case by any way to write its folder, and none without one", () => {
  const projects = [{ workspaceRoot: "" }, { cwd: raw`C:\Cases\A` }, { workspaceRoot: "/cases/a" }]
  expect(findProjectByPath(projects, "c:/cases/a/")).toBe(projects[1])
  expect(findProjectByPath(projects, "/cases/A")).toBe(undefined)
  expect(findProjectByPath(projects, "  ")).toBe(undefined)
})
