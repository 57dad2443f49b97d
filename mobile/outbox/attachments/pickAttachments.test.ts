import { beforeEach, expect, it } from "vitest"
import { JPEG } from "../../platform/media/turnIntoJpeg.testing"
import { files } from "../../platform/storage/files/files"
import { FullDisk } from "../../platform/storage/files/fullDisk"
import { attachmentRoom, attachPicked } from "./pickAttachments"

const MB = 1024 * 1024

const picked = (name: string, content: string, sizeBytes: number | null = content.length) => ({
  name,
  mimeType: "",
  sizeBytes,
  copyTo: async (path: Parameters<typeof files.write>[0]) => {
    const bytes = Uint8Array.from(content, (character) => character.charCodeAt(0))
    await files.write(path, bytes)
    return bytes.length
  }
})

const TRANSFER = {
  version: 1,
  chunkBytes: 1024,
  maxUploadBytes: 20 * MB,
  maxAttachmentsPerMessage: 8,
  acceptedExtensions: [".PDF", "jpg", "png"]
} as const

const room = (existingCount = 0) => ({
  ...attachmentRoom({ veskoraAttachmentTransfer: TRANSFER }, existingCount),
  maxImageBytes: JPEG.length
})

beforeEach(() => files.remove("document/composer-attachments"))

it.each([
  ["a document", picked("起诉状.PDF", "%PDF"), { type: "file", name: "起诉状.PDF" }],
  ["a photograph by what it is", picked("IMG_1.HEIC", JPEG), { type: "image", name: "IMG_1.jpg" }],
  [
    "a photograph that only phones can read, as one that agents can look at",
    picked("IMG_2.HEIC", `\0\0\0\x18ftypheic and a good many bytes more`),
    { type: "image", name: "IMG_2.jpg", mimeType: "image/jpeg", sizeBytes: JPEG.length }
  ],
  ["one named by its day", picked("借条 2024.12.25", JPEG), { name: "借条 2024.12.25.jpg" }],
  ["a screenshot that is none", picked("截图.png", JPEG), { mimeType: "image/jpeg", name: "截图.jpg" }],
  [
    "a photograph too large to be looked at, as a file",
    picked("全景.jpg", JPEG + "  "),
    { type: "file", name: "全景.jpg" }
  ],
  [
    "a file whose name no computer would take",
    picked(`${"判".repeat(155)}😀决书.pdf`, "%PDF"),
    { name: `${"判".repeat(155)}.pdf` }
  ],
  [
    "a photograph whose name is as long as may be, and gets an ending",
    picked("判".repeat(160), JPEG),
    { name: `${"判".repeat(156)}.jpg` }
  ]
])("takes %s", async (_, file, expected) => {
  const { attachments, error } = await attachPicked([file], room())
  expect([attachments, error]).toEqual([[expect.objectContaining(expected)], null])
})

it.each([
  [
    "a photograph that nobody can read",
    picked("IMG_3.HEIC", "\0\0\0\x18ftypmif1 broken"),
    room(),
    "电脑端不接收这种文件：IMG_3.HEIC。"
  ],
  ["of another kind", picked("程序.exe", "MZ"), room(), "电脑端不接收这种文件：程序.exe。"],
  [
    "a fax, where agents look at other pictures",
    picked("传真.tif", "II*"),
    { ...room(), acceptedExtensions: ["pdf", "gif"] },
    "传真.tif 不是支持的图片类型，请添加 GIF、JPEG、PNG 或 WebP 图片。"
  ],
  [
    "too large",
    picked("Loan contract final.pdf", "", 21 * MB),
    room(),
    "文件太大，最多 20 MB：Loan contract final.pdf"
  ],
  ["empty", picked("空.pdf", ""), room(), "文件 空.pdf 为空或无法读取。"],
  ["of an older computer", picked("a.pdf", "%PDF"), attachmentRoom({}, 0), "此服务端不支持文件附件：a.pdf。"],
  ["one too many", picked("a.pdf", "%PDF"), room(8), "每条消息最多可添加 8 个附件。没有添加：a.pdf。"]
])("says why it refuses a file that is %s, and keeps no copy", async (_, file, left, reason) => {
  expect(await attachPicked([file], left)).toEqual({ attachments: [], error: reason })
  expect(await files.list("document/composer-attachments")).toEqual([])
})

it("takes what is good beside what is not, as far as there is room, and names all that is missing", async () => {
  const { attachments, error } = await attachPicked(
    [
      picked("证据1.exe", "MZ"),
      picked("证据2.pdf", "%PDF"),
      picked("证据3.pdf", ""),
      ...[4, 5, 6, 7, 8, 9, 10].map((number) => picked(`证据${number}.pdf`, "%PDF"))
    ],
    room(6)
  )
  expect(attachments.map(({ name }) => name)).toEqual(["证据2.pdf", "证据4.pdf"])
  expect(error?.split("\n")).toEqual([
    "电脑端不接收这种文件：证据1.exe。",
    "文件 证据3.pdf 为空或无法读取。",
    "每条消息最多可添加 8 个附件。没有添加：证据5.pdf、证据6.pdf、证据7.pdf、证据8.pdf、证据9.pdf 等 6 个。"
  ])
})

it("takes pages as far as the phone has room, and names the rest once", async () => {
  const large = { ...picked("第2页.jpg", JPEG), copyTo: () => Promise.reject(new FullDisk("no room")) }
  const pages = [picked("第1页.jpg", JPEG), large, picked("第3页.jpg", JPEG)]
  const { attachments, error } = await attachPicked(pages, room())
  expect(attachments.map(({ name }) => name)).toEqual(["第1页.jpg"])
  expect(error).toBe("存储空间不足，请腾出一些空间后再试。没有添加：第2页.jpg、第3页.jpg。")
})
