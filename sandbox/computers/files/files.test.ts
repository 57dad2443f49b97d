import { createHash, randomBytes } from "node:crypto"
import { mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { afterAll, beforeAll, expect, it } from "vitest"
import type { ConsoleComputer } from "../../console/consoleComputer.ts"
import type { Phone, PhoneSocket } from "../phone.testing.ts"
import { pairPhone, startTestSandbox, type TestSandbox } from "../sandbox.testing.ts"

let sandbox: TestSandbox
let phone: Phone
let office: PhoneSocket
let home: PhoneSocket
/** The folder of a case as the office's computer writes it, where it lies on this machine, and a conversation in it. */
let cwd: string
let place: string
let threadId: string
/** Lies beside the computers. No client may get at it. */
let secret: string

const connect = async (computer: ConsoleComputer) => {
  phone = await pairPhone(computer)
  return phone.connect()
}

beforeAll(async () => {
  sandbox = await startTestSandbox()
  home = await connect(sandbox.home)
  office = await connect(sandbox.office)
  const { threads, projects } = await (await phone.fetch("/api/orchestration/shell")).json()
  threadId = threads[0].id
  cwd = projects.find(({ id }: { id: string }) => id === threads[0].projectId).workspaceRoot
  place = path.join(sandbox.officeCases, path.win32.basename(cwd))
  secret = mkdtempSync(path.join(tmpdir(), "secret-"))
  writeFileSync(path.join(secret, "secret.txt"), "secret")
  writeFileSync(path.join(secret, "secret.png"), "secret")
  symlinkSync(secret, path.join(place, "link"))
})
afterAll(async () => {
  await sandbox.stop()
  rmSync(secret, { recursive: true })
})

it("finds, reads and writes the files of a case, by paths as its system writes them", async () => {
  expect(cwd).toMatch(/^C:\\Users\\shen\\案件\\[^\\/]+$/)
  await office.call("projects.writeFile", {
    cwd,
    relativePath: "笔记/会见.md",
    contents: "第一行\n约定周五开庭\n"
  })
  for (const relativePath of ["笔记/会见.md", "笔记\\会见.md", `${cwd.toLowerCase()}\\笔记\\会见.md`]) {
    expect(await office.call("projects.readFile", { cwd, relativePath })).toMatchObject({
      contents: "第一行\n约定周五开庭\n",
      truncated: false
    })
  }
  expect(await office.call("projects.searchEntries", { cwd, query: "会见", limit: 5 })).toEqual({
    entries: [{ path: "笔记\\会见.md", kind: "file" }],
    truncated: false
  })
  const search = { cwd, query: "开庭", limit: 5, caseSensitive: false, wholeWord: false, useRegex: false }
  expect(await office.call("projects.searchContents", search)).toMatchObject({
    matches: [
      {
        path: "笔记\\会见.md",
        lineNumber: 2,
        lineContent: "约定周五开庭",
        matchRanges: [{ start: 4, end: 6 }]
      }
    ]
  })
  const { parentPath, entries } = await office.call<any>("filesystem.browse", { partialPath: cwd, cwd })
  expect(parentPath).toBe(cwd)
  expect(entries).toContainEqual({ name: "笔记", fullPath: `${cwd}\\笔记`, kind: "directory" })
})

const outside = { failure: "workspace_path_outside_root" }
const behindLink = { failure: "resolved_path_outside_root" }

it.each([
  ["projects.readFile", () => ({ cwd, relativePath: "link/secret.txt" }), behindLink],
  ["projects.readFile", () => ({ cwd, relativePath: path.relative(place, `${secret}/secret.txt`) }), outside],
  ["projects.readFile", () => ({ cwd: secret, relativePath: "secret.txt" }), outside],
  ["projects.writeFile", () => ({ cwd, relativePath: "link/new.txt", contents: "" }), behindLink],
  ["projects.writeFile", () => ({ cwd, relativePath: "../../../new.txt", contents: "" }), outside],
  ["projects.listEntries", () => ({ cwd: "/" }), { _tag: "ProjectListEntriesError" }],
  ["filesystem.browse", () => ({ cwd, partialPath: "link" }), { _tag: "FilesystemBrowseError" }],
  [
    "filesystem.browse",
    () => ({ cwd, partialPath: path.win32.dirname(cwd) }),
    { _tag: "FilesystemBrowseError" }
  ],
  [
    "veskora.caseFiles.readChunk",
    () => ({ cwd, relativePath: "link/secret.txt", offset: 0, length: 9 }),
    { reason: "not_found" }
  ],
  [
    "assets.createUrl",
    () => ({ resource: { _tag: "media-file", threadId, path: "link/secret.png" } }),
    { _tag: "AssetWorkspacePathValidationError" }
  ],
  [
    "assets.createUrl",
    () => ({ resource: { _tag: "attachment", attachmentId: "../../sandbox.sqlite" } }),
    { _tag: "AssetAttachmentNotFoundError" }
  ]
])("%s keeps to the folders of cases: %o", async (method, payload, error) => {
  await expect(office.call(method, payload())).rejects.toMatchObject([{ _tag: "Fail", error }])
  expect(readdirSync(secret)).toEqual(["secret.png", "secret.txt"])
})

it("knows a case by its id too, and hands out its pleadings as Word files", async () => {
  const { projects } = await (await phone.fetch("/api/orchestration/shell")).json()
  const { id, workspaceRoot } = projects.find((each: { title: string }) => each.title.includes("周砚秋"))
  const address = `veskora://case/${encodeURIComponent(id)}`
  const listed = await office.call<any>("filesystem.browse", { cwd: address, partialPath: address })
  expect(listed.parentPath).toBe(workspaceRoot)
  const wanted = { cwd: address, relativePath: "起诉状.md", exportFormat: "docx", offset: 0, length: 4 }
  const { data, name } = await office.call<any>("veskora.caseFiles.readChunk", wanted)
  expect([name, Buffer.from(data, "base64url").toString("latin1")]).toEqual(["起诉状.docx", "PK\x03\x04"])
})

const at = (url: string) => new URL(url, sandbox.home.origin)

it("serves what an upload address has taken, also in ranges, and nothing to who changes the address", async () => {
  const bytes = randomBytes(3_000)
  const { attachmentId, relativeUrl } = await home.call<any>("attachments.createUploadUrl", {
    type: "file",
    name: "证据.bin",
    mimeType: "application/octet-stream",
    sizeBytes: bytes.length
  })
  const send = (body: Uint8Array<ArrayBuffer>) => fetch(at(relativeUrl), { method: "POST", body })
  expect((await send(new Uint8Array(9))).status).toBe(400)
  expect((await send(new Uint8Array(bytes))).ok).toBe(true)

  const resource = { _tag: "attachment", attachmentId }
  const asset = await home.call<any>("assets.createUrl", { resource })
  const get = async (range?: string, url = asset.relativeUrl) => {
    const response = await fetch(at(url), range === undefined ? {} : { headers: { range } })
    return [response.status, Buffer.from(await response.arrayBuffer())]
  }
  expect(await get()).toEqual([200, bytes])
  expect(await get("bytes=100-199")).toEqual([206, bytes.subarray(100, 200)])
  expect(await get("bytes=-5")).toEqual([206, bytes.subarray(-5)])
  expect(await get("bytes=2990-9999")).toEqual([206, bytes.subarray(2_990)])
  expect((await get("bytes=3000-"))[0]).toBe(416)
  expect((await get(undefined, relativeUrl.replace("/uploads/", "/assets/")))[0]).toBe(404)

  await home.call("attachments.delete", { attachmentId })
  await expect(home.call("assets.createUrl", { resource })).rejects.toMatchObject([
    { error: { _tag: "AssetAttachmentNotFoundError" } }
  ])
})

it("takes an attachment in chunks, one of them twice, and not one that was damaged", async () => {
  const bytes = randomBytes(700_000)
  const sha256 = createHash("sha256").update(bytes).digest("hex")
  const file = { name: "录音.m4a", mimeType: "audio/mp4", sizeBytes: bytes.length }
  const upload = async (digest: string) => {
    const begun = await office.call<any>("veskora.attachments.beginUpload", { ...file, sha256: digest })
    const { uploadId, chunkBytes } = begun
    for (const index of [0, 0, 1]) {
      const data = bytes.subarray(index * chunkBytes, (index + 1) * chunkBytes).toString("base64url")
      await office.call("veskora.attachments.appendChunk", { uploadId, index, data })
    }
    return office.call<any>("veskora.attachments.commitUpload", { uploadId })
  }
  const { attachment } = await upload(sha256)
  expect(attachment).toMatchObject({ type: "file", ...file })
  const range = { attachmentId: attachment.id, offset: 699_990, length: 100 }
  const chunk = await office.call<any>("veskora.attachments.readChunk", range)
  expect(Buffer.from(chunk.data, "base64url")).toEqual(bytes.subarray(699_990))
  await expect(upload("0".repeat(64))).rejects.toMatchObject([{ error: { reason: "checksum_mismatch" } }])
})

it("says that an older computer does not know what is new", async () => {
  const begin = { name: "a", mimeType: "text/plain", sizeBytes: 1, sha256: "0".repeat(64) }
  await expect(home.call("veskora.attachments.beginUpload", begin)).rejects.toMatchObject([
    { error: { _tag: "EnvironmentAuthorizationError", message: "这台电脑不支持此操作。" } }
  ])
})
