import { expect, it } from "vitest"
import {
  appendBrowsePathSegment,
  canNavigateUp,
  ensureBrowseDirectoryPath,
  filterFilesystemBrowseEntries,
  getBrowseDirectoryPath,
  getBrowseLeafPathSegment,
  getBrowseParentPath,
  getFilesystemBrowsePath,
  isFilesystemBrowseQuery
} from "./browsePaths.ts"

const raw = String.raw

it.each([
  ["~/x", "", true],
  [raw`~\x`, "windows", false],
  [raw`..\x`, "", true],
  ["..", "", false],
  ["C:", "Windows", true],
  [raw`C:\x`, "darwin", false],
  [raw`\\srv`, "win32", true],
  ["张三", "windows", false]
])("%j on %j asks for folders: %s", (text, platform, expected) => {
  expect(isFilesystemBrowseQuery(text, platform)).toBe(expected)
})

// What is typed, the folder to list, what filters it, the folder above, and where choosing "x" leads.
it.each([
  ["/home/us", "/home/", "us", "/home/", "/home/x/"],
  ["/home/", "/home/", "", "/", "/home/x/"],
  ["/", "/", "", null, "/x/"],
  [raw`C:\Us`, "C:\\", "Us", "C:\\", "C:\\x\\"],
  ["C:", "C:\\", "", null, "C:\\x\\"],
  ["C:/Users/X/", "C:/Users/X/", "", "C:\\Users\\", "C:/Users/X/x\\"],
  ["\\\\srv\\share\\", "\\\\srv\\share\\", "", null, "\\\\srv\\share\\x\\"],
  ["\\\\srv\\share\\a\\", "\\\\srv\\share\\a\\", "", "\\\\srv\\share\\", "\\\\srv\\share\\a\\x\\"],
  ["foo/bar/", "foo/bar/", "", "foo/", "foo/bar/x/"]
])("%j", (typed, directory, leaf, parent, chosen) => {
  expect([
    getBrowseDirectoryPath(typed),
    getBrowseLeafPathSegment(typed),
    getBrowseParentPath(typed),
    appendBrowsePathSegment(typed, "x")
  ]).toEqual([directory, leaf, parent, chosen])
})

it("goes up only from a whole folder that has one above it", () => {
  expect(["/home/u", "/home/u/", "/", "C:\\", "C:"].map(canNavigateUp)).toEqual([
    false,
    true,
    false,
    false,
    false
  ])
})

it.each([
  ["/a", "/a/"],
  [" C: ", "C:\\"],
  [raw`foo\bar`, "foo\\bar\\"],
  ["foo/", "foo/"],
  [" ", ""]
])("completes %j to %j", (typed, expected) => {
  expect(ensureBrowseDirectoryPath(typed)).toBe(expected)
})

it.each([
  ["/home/us", "", true, ["/home/", "us", "/", true]],
  ["/", "", true, ["/", "", null, false]],
  ["C:", "windows", true, ["C:\\", "", null, false]],
  ["C:", "darwin", true, null],
  ["/home/us", "", false, null]
])("%j on %j, where folders can be browsed: %s", (typed, platform, enabled, expected) => {
  const path = getFilesystemBrowsePath(typed, platform, enabled)
  expect(path.isBrowsing).toBe(expected !== null)
  expect([path.directoryPath, path.filterQuery, path.parentPath, path.canBrowseUp]).toEqual(
    expected ?? ["", "", null, false]
  )
})

it.each([
  ["", ["Cases", "cases", "cases-old"], undefined],
  ["cases", ["Cases", "cases", "cases-old"], "cases"],
  ["CASES", ["Cases", "cases", "cases-old"], undefined],
  [".g", [".git"], undefined],
  ["git", [], undefined]
])("%j leaves of a folder %j", (filter, visible, exact) => {
  const entries = ["Cases", ".git", "cases", "cases-old"].map((name) => ({ name }))
  const { exactEntry, visibleEntries } = filterFilesystemBrowseEntries(entries, filter)
  expect(visibleEntries.map(({ name }) => name)).toEqual(visible)
  expect(exactEntry?.name).toBe(exact)
})
