import { describe, expect, it } from "vitest"
import { resolveMarkdownFileIcon } from "./fileIcons"
import { parseMarkdownFileLink } from "./fileLinks"
import { formatFilePathPosition, splitFilePathPosition } from "./filePaths"
import { isPdfFile } from "./isPdfFile"
import { resolveMarkdownInlineCodePresentation, resolveMarkdownLinkPresentation } from "./linkPresentation"

describe("a link", () => {
  it.each([
    [
      "src/app.ts#L10C5",
      { path: "src/app.ts", line: 10, column: 5, label: "app.ts:10:5", icon: "typescript" }
    ],
    ["证据/借条.pdf", { path: "证据/借条.pdf", label: "借条.pdf", icon: "default" }],
    ["证据/借条（原件） 第2页.jpg", { label: "借条（原件） 第2页.jpg", icon: "image" }],
    ["证据\\借条.pdf", { path: "证据\\借条.pdf", label: "借条.pdf" }],
    ["file://files.example.com/卷/借条.pdf", { label: "借条.pdf（files.example.com）" }],
    ["起诉状(1).docx", { label: "起诉状(1).docx" }],
    ["合同[定稿].docx", { label: "合同[定稿].docx" }],
    ["100%股权转让协议.docx", { label: "100%股权转让协议.docx" }],
    ["聊天记录@张三{1}.png", { label: "聊天记录@张三{1}.png" }],
    ["借条\u3000原件.pdf", { label: "借条\u3000原件.pdf" }],
    ["证据/借条#2.pdf", { path: "证据/借条#2.pdf", label: "借条#2.pdf" }],
    ["证据/借条 & 收据, 原件.pdf", { label: "借条 & 收据, 原件.pdf" }],
    ["证据/借条#2.md#L3", { path: "证据/借条#2.md", line: 3 }],
    ["file:///C:/案件/借条#2.pdf", { path: "C:/案件/借条#2.pdf" }],
    ["README#L3", { path: "README", line: 3 }],
    ["%E8%AF%81%E6%8D%AE/a.pdf", { path: "证据/a.pdf", href: "%E8%AF%81%E6%8D%AE/a.pdf" }],
    ["<docs/My Notes.md>", { label: "My Notes.md", href: "docs/My Notes.md" }],
    ["file:///C:/Users/a/My%20Doc.md", { path: "C:/Users/a/My Doc.md", icon: "markdown" }],
    ["file://server/share/a.txt", { path: "\\\\server\\share\\a.txt", icon: "text" }],
    ["file://localhost/tmp/a.txt", { path: "/tmp/a.txt" }],
    ["src/a.ts:0:5", { path: "src/a.ts", column: 5, label: "a.ts" }],
    ["src/a.ts:12#L3", { path: "src/a.ts", line: 12 }],
    ["src/a.ts?raw=1#L3", { path: "src/a.ts", line: 3 }],
    ["./a%E4.md", { path: "./a%E4.md" }],
    ["notes.md:12", { line: 12 }],
    ["/usr/local/bin/tool", { label: "tool" }],
    ["Dockerfile", { icon: "docker" }],
    ["README", { icon: "default" }],
    ["www.md", { label: "www.md" }]
  ])("to %s leads to a file", (link, expected) => {
    expect(resolveMarkdownLinkPresentation(link)).toMatchObject({ kind: "file", ...expected })
  })

  it.each([
    ["https://例子.cn/a b", "external", "https://xn--fsqu00a.cn/a%20b"],
    ["//example.cn/a", "external", "https://example.cn/a"],
    ["www.court.gov.cn/a", "external", "http://www.court.gov.cn/a"],
    ["mailto:a@example.cn", "link", "mailto:a@example.cn"],
    ["a@example.cn", "link", null],
    ["TEL:010-1234", "link", "TEL:010-1234"],
    ["veskora-cite://2", "link", "veskora-cite://2"],
    ["/api/users", "link", null],
    ["/srv2/app", "link", null],
    ["#第三条", "link", null],
    ["javascript:alert(1)", "link", null],
    ["intent://a#Intent;end", "link", null],
    ["", "link", null]
  ])("to %s is of another kind", (link, kind, href) => {
    expect(resolveMarkdownLinkPresentation(link)).toMatchObject({ kind, href })
  })
})

it.each([
  ["src/index.ts", "index.ts"],
  ["app.ts:12", "app.ts:12"],
  ["证据/借条.pdf", "借条.pdf"],
  [".github/workflows/ci.yml", "ci.yml"],
  ["C:\\案件\\借条.pdf", "借条.pdf"],
  ["example.de/a.js:3", "a.js:3"],
  ["app.ts", undefined],
  ["localhost/a.js", undefined],
  ["1.2.3/x.js", undefined],
  ["example.com/a.js:3", undefined],
  ["example.de/a.js", undefined],
  ["本金 / 365", undefined],
  ["月工资/21.75", undefined],
  ["8000/21.75*1.5", undefined],
  ["是/否", undefined]
])("code that says %s shows as %s", (code, label) => {
  expect(resolveMarkdownInlineCodePresentation(code)?.label).toBe(label)
})

it("a name of a million letters is read at once, and not for minutes", () => {
  expect(parseMarkdownFileLink("a".repeat(1_000_000))).toBeNull()
})

it("keeps what is no line in the path", () => {
  expect(splitFilePathPosition("a:1:2:3")).toEqual({ path: "a:1", line: 2, column: 3 })
  expect(formatFilePathPosition({ path: "a.ts", column: 5 })).toBe("a.ts")
})

it.each([
  ["tsconfig.app.json", "tsconfig"],
  ["clip.MP4:3", "video"],
  ["x.mdx.tsx", "markdown"],
  ["x.test.tsx", "react"],
  ["a/.env.local", "text"],
  ["README.md", "readme"],
  ["app.cjs", "default"],
  ["zip", "default"],
  ["mp4", "default"]
])("%s has the icon %s", (path, icon) => {
  expect(resolveMarkdownFileIcon(path)).toBe(icon)
})

it.each([
  ["判决.PDF", "application/octet-stream", true],
  ["判决.pdf", "text/plain", false],
  ["下载", "Application/PDF; charset=binary", true],
  ["判决.pdf?x=1#page=3", undefined, true],
  ["证据#2.pdf", undefined, true],
  ["登录.html?next=判决.pdf", "", false],
  ["pdf", undefined, false]
])("%s of the type %s is a PDF: %s", (name, mimeType, expected) => {
  expect(isPdfFile({ name, mimeType })).toBe(expected)
})
