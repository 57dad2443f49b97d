import { EnvironmentId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { resolveMarkdownImageDisplaySize } from "./displaySize"
import { filesAt } from "./markdownFiles"
import { mediaFileReference } from "./mediaReference"
import { classifyMarkdownImageSource, foreignPlace, resolveMediaSource } from "./mediaSource"
import { linkedInNet } from "./opening/openedFile"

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
  ["before its conversation moved", "2026-03-02T09:00:00Z", "/对话"],
  ["while nobody looked on", "2026-03-03T09:00:00Z", "/案件", "/对话"],
  ["in its present case", "2026-03-05T09:00:00Z", "/案件"]
])("a text that was written %s names files of that folder", (_, writtenAt, workspaceRoot, orIn?: string) => {
  const files = {
    environmentId: EnvironmentId.make("office"),
    threadId: ThreadId.make("t"),
    workspaceRoot: "/案件",
    earlier: {
      projectId: ProjectId.make("p"),
      until: "2026-03-02T10:00:00Z",
      movedBy: "2026-03-04T10:00:00Z",
      workspaceRoot: "/对话"
    }
  }
  expect(filesAt(files, writtenAt)).toMatchObject({ workspaceRoot, ...(orIn && { orIn }) })
})

/** Where a picture in a text would be loaded from, and which place is named to the user before that. */
const wayOf = (href: string, workspaceRoot: string | null) => {
  const media = resolveMediaSource(href, { imageEmbed: true, workspaceRoot })
  if (media === null) return "nowhere"
  const { reference, source } = media
  return [source._tag === "Direct" ? source.uri : source.path, foreignPlace(reference)]
}

it.each<[href: string, way: ReturnType<typeof wayOf>]>([
  ["证据/借条.png", ["C:\\案件\\证据\\借条.png", null]],
  ["file:///c:/案件/借条.png", ["c:/案件/借条.png", null]],
  ["data:image/png;base64,AA", ["data:image/png;base64,AA", null]],
  // Pages, in the form in which this app reads them.
  ["HTTPS://A.cn/p.png?case=张", ["https://a.cn/p.png?case=%E5%BC%A0", "a.cn"]],
  ["//a.cn/p.png", ["https://a.cn/p.png", "a.cn"]],
  ["https:a.cn\\p.png", ["https://a.cn/p.png", "a.cn"]],
  ["https://good.cn\\@a.cn/p.png", ["https://good.cn/@a.cn/p.png", "good.cn"]],
  // Android would read these as addresses, and ask a stranger's server.
  ["https://a%E2%80%8D.evil.cn/p.png", "nowhere"],
  ["//a%E2%80%8D.evil.cn/p.png", "nowhere"],
  ["http:%5C%5Cevil.cn/p.png", "nowhere"],
  ["%68ttps://evil.cn/p.png", "nowhere"],
  // Windows would ask a server.
  ["file://evil/s/p.png", ["\\\\evil\\s\\p.png", "evil"]],
  ["file:////evil/s/p.png", ["//evil/s/p.png", "evil"]],
  ["file:///%5C%5Cevil/s/p.png", ["/\\\\evil/s/p.png", "evil"]],
  ["\\\\evil\\s\\p.png", ["\\\\evil\\s\\p.png", "evil"]],
  ["%5C%5Cevil%5Cs%5Cp.png", ["\\\\evil\\s\\p.png", "evil"]],
  ["/%2Fevil/s/p.png", ["//evil/s/p.png", "evil"]],
  ["/\\evil/s/p.png", ["/\\evil/s/p.png", "evil"]],
  ["C:\\案件\\..\\p.png", ["C:\\案件\\..\\p.png", "案件以外的文件夹"]]
])("the picture %s is loaded from, and says: %j", (href, way) => {
  expect(wayOf(href, "C:\\案件")).toEqual(way)
})

it("a case that lies on a server shows its own pictures", () => {
  expect(wayOf("图/p.png", "\\\\nas\\案件")).toEqual(["\\\\nas\\案件\\图\\p.png", null])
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
  ["庭审.mp4#t=90", 90],
  ["庭审.mp4#track=a&t=npt:1:01:30.5,2:00:00", 3690.5],
  ["file:///w/庭审#2.mp4#t=5", 5],
  ["https://a.cn/v.webm?x=1#t=0:07", 7],
  ["庭审.mp4#t=soon", undefined],
  ["庭审.mp4:12", undefined],
  ["图.png#t=9", undefined]
])("%s begins at second %s", (href, startsAt) => {
  expect(resolveMediaSource(href, { workspaceRoot: "/w" })?.startsAt).toBe(startsAt)
})

it.each([
  ["HTTPS://A.cn/图.PNG?s=1", "image", "https://a.cn/%E5%9B%BE.PNG?s=1"],
  ["//a.cn/v.mp4", "video", "https://a.cn/v.mp4"],
  ["https://a.cn/%E5%88%A4%E5%86%B3.PDF", "pdf", "https://a.cn/%E5%88%A4%E5%86%B3.PDF"],
  ["https://a.cn/", undefined, undefined],
  ["https://a.cn/?file=a.pdf", undefined, undefined]
])("the link %s shows here: %s", (href, kind, uri) => {
  const shown = linkedInNet(href)
  expect([shown?.kind, shown && "uri" in shown.source ? shown.source.uri : undefined]).toEqual([kind, uri])
})

it.each([
  ["/w/./sub/../img/a.png", "/w", "img/a.png", "/w/img/a.png"],
  ["/w2/a.png", "/w", undefined],
  ["/w/../a.png", "/w", undefined],
  ["c:\\W\\证据\\a.png", "C:\\w\\", "证据/a.png", "C:\\w\\证据\\a.png"],
  ["/W/a.png", "/w", undefined]
])("%s within %s is %s", (path, root, relativePath, whole = path) => {
  expect(mediaFileReference(path, root)).toEqual({
    kind: "file",
    path: whole,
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
