import { expect, it } from "vitest"
import { resolveMarkdownImageDisplaySize } from "./displaySize"
import { mediaFileReference } from "./mediaReference"
import { classifyMarkdownImageSource, foreignHost, resolveMediaSource } from "./mediaSource"

it.each([
  ["证据/借条.png", "/案件", "/案件/证据/借条.png"],
  ["%E8%AF%81/a.png#page=2", "C:\\w\\", "C:\\w\\证\\a.png"],
  ["file:///C:/w/My%20Pic.png", null, "C:/w/My Pic.png"],
  ["/w/a.png?x=1", null, "/w/a.png"],
  ["img/p.png", null, null],
  ["~/p.png", "/w", null],
  ["ftp:p.png", "/w", null],
  ["javascript:alert(1)", "/w", null],
  ["#p", "/w", null]
])("the picture %s in %s is the file %s", (destination, root, path) => {
  const source = classifyMarkdownImageSource(destination, root)
  expect(source).toEqual(path === null ? { _tag: "Blocked" } : { _tag: "WorkspaceFile", path })
})

it.each([
  ["//a.cn/p.png", "a.cn"],
  ["HTTPS://A.cn/p.png?case=1", "a.cn"],
  ["data:image/png;base64,AA", null],
  ["blob:https://a.cn/1", null]
])("the picture %s would tell %s", (uri, host) => {
  expect(classifyMarkdownImageSource(uri)).toEqual({ _tag: "Direct", uri })
  expect(foreignHost(uri)).toBe(host)
})

it("knows pictures and videos by their names, and pictures by their place", () => {
  const root = { workspaceRoot: "/w" }
  expect(resolveMediaSource("/w/a.MOV:12", root)).toMatchObject({
    kind: "video",
    name: "a.MOV",
    reference: { relativePath: "a.MOV" },
    source: { path: "/w/a.MOV" }
  })
  expect(resolveMediaSource("https://a.cn/%E5%9B%BE.webp?s=1", root)).toMatchObject({
    mimeType: "image/webp",
    name: "图.webp"
  })
  expect(resolveMediaSource("扫描件", root)).toBeNull()
  expect(resolveMediaSource("扫描件", { ...root, imageEmbed: true })).toMatchObject({ mimeType: "image/*" })
  expect(resolveMediaSource("data:image/PNG;base64,AA", root)).toMatchObject({
    mimeType: "image/png",
    name: "图片"
  })
})

it.each([
  ["/w/sub/../img/a.png", "/w", "img/a.png"],
  ["/w2/a.png", "/w", undefined],
  ["/w/../a.png", "/w", undefined],
  ["c:\\W\\证据\\a.png", "C:\\w\\", "证据/a.png"],
  ["/W/a.png", "/w", undefined]
])("%s within %s is %s", (path, root, relativePath) => {
  expect(mediaFileReference(path, root)).toEqual({
    kind: "file",
    path,
    ...(relativePath && { relativePath })
  })
})

it.each([
  [1000, 500, 300, { width: 300, height: 150 }],
  [200, 1000, 600, { width: 96, height: 480 }],
  [100, 50, 600, { width: 100, height: 50 }],
  [0, 50, 600, null],
  [Number.NaN, 50, 600, null]
])("a picture of %d by %d takes, of %d, %o", (width, height, available, size) => {
  expect(resolveMarkdownImageDisplaySize({ width, height }, available)).toEqual(size)
})
