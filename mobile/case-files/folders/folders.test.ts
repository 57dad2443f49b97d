import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { expect, it, vi } from "vitest"
import { caseTreeSearchTruncationNote, searchCaseTree } from "./caseTreeSearch"
import {
  canReturnToParent,
  enterDirectory,
  initialFileNavigatorState,
  navigateToDirectory,
  navigatorSubtitle,
  returnToParent
} from "./fileNavigator"

/** Folders by their paths; a name that ends with a slash is a folder. */
const browserOf = (folders: Readonly<Record<string, ReadonlyArray<string>>>) =>
  vi.fn(async (path: string) => {
    const names = folders[path]
    if (names === undefined) throw new Error("no such folder")
    const entries = names.map((name): FilesystemBrowseEntry => ({
      name: name.replace("/", ""),
      fullPath: `${path}/${name.replace("/", "")}`,
      kind: name.endsWith("/") ? "directory" : "file"
    }))
    return { entries, savedAt: path === "/c/证据" ? "2026-03-02T02:10:00.000Z" : null }
  })

/** The papers that the phone has kept. */
const papers = async () => ["/c/locked/旧/欠条 pdf.png", "/c/合同.pdf", "/c/locked/旧/收条.png"]

it("finds names in all folders of a case, the nearest first, and asks for each folder once", async () => {
  const browse = browserOf({
    "/c": ["证据/", "locked/", "合同.pdf"],
    "/c/证据": ["扫描/", "借条.PDF"],
    "/c/证据/扫描": ["pdf 原件/"],
    "/c/证据/扫描/pdf 原件": []
  })
  const cache = new Map()
  const search = () => searchCaseTree({ rootPath: "/c", query: " Pdf ", cache, browse, papers })
  // More is typed before the first folder is there.
  const [{ matches, ...rest }] = await Promise.all([search(), search()])
  expect(matches.map(({ entry, parentLabel }) => `${parentLabel}|${entry.name}`)).toEqual([
    "|合同.pdf",
    "证据|借条.PDF",
    "证据 › 扫描|pdf 原件",
    // Its folder cannot be listed, but the paper can be read.
    "locked › 旧|欠条 pdf.png"
  ])
  expect(rest).toEqual({
    truncated: false,
    searchedDirs: 5,
    unopenedDirs: 1,
    savedAt: "2026-03-02T02:10:00.000Z"
  })
  expect(matches[3]!.ancestorPaths).toEqual(["/c", "/c/locked", "/c/locked/旧"])
  const found = navigateToDirectory(matches[2]!.ancestorPaths, matches[2]!.entry.fullPath)
  expect(navigatorSubtitle("借贷", found)).toBe("借贷 › 证据 › 扫描 › pdf 原件")
  expect(returnToParent(found).partialPath).toBe("/c/证据/扫描")
  await search()
  expect(browse.mock.calls.filter(([path]) => path === "/c/证据")).toHaveLength(1)
})

it("says when it left out folders, because there are too many or they lie too deep", async () => {
  const many = Array.from({ length: 50 }, (_, index) => `${index}/`)
  const wide = browserOf({
    "/c": many,
    ...Object.fromEntries(many.map((name) => [`/c/${name.slice(0, -1)}`, []]))
  })
  const result = await searchCaseTree({ rootPath: "/c", query: "无", cache: new Map(), browse: wide, papers })
  expect([wide.mock.calls.length, caseTreeSearchTruncationNote(result)]).toEqual([50, "只搜了前 50 个文件夹"])
  const deep = vi.fn(async (path: string) => ({
    entries: [{ name: "下", fullPath: `${path}/下`, kind: "directory" as const }],
    savedAt: null
  }))
  const below = await searchCaseTree({ rootPath: "/c", query: "下", cache: new Map(), browse: deep, papers })
  expect([below.matches.length, below.truncated]).toEqual([5, true])
})

it("stays where it is when a folder is pressed twice, and at the case's own there is no way up", () => {
  const root = initialFileNavigatorState("/c")
  const inside = enterDirectory(root, "/c/证据")
  expect(enterDirectory(inside, "/c/证据")).toBe(inside)
  expect(returnToParent(inside)).toEqual(root)
  expect([canReturnToParent(root), navigatorSubtitle("借贷", root)]).toEqual([false, "借贷"])
  const onWindows = enterDirectory(initialFileNavigatorState("C:\\案件"), "C:\\案件\\证据")
  expect(navigatorSubtitle("借贷", onWindows)).toBe("借贷 › 证据")
})
