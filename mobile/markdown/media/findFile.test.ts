import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { VeskoraCaseFileError } from "@quarnix/contracts/product/caseFiles"
import type { AssetResource } from "@quarnix/contracts/workspace/assets"
import { settled } from "@quarnix/shared/settled.testing"
import { expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import { FullDisk } from "../../platform/storage/files/fullDisk"
import { DownloadCancelled } from "../../platform/storage/files/writeChunkedFile"

const OFFICE = EnvironmentId.make("office")
/** A computer that has fallen asleep, which the phone does not know yet. */
const ASLEEP = EnvironmentId.make("home")

/** When each picture begins to come over the connection, and when it is here. */
const log: Array<string> = []
/** The names that were looked for in another folder. */
const lookedFor: Array<string | undefined> = []
const readChunk = async (
  environmentId: EnvironmentId,
  {
    attachmentId,
    cwd,
    length,
    relativePath = attachmentId
  }: {
    readonly length: number
    readonly cwd?: string
    readonly relativePath?: string
    readonly attachmentId?: string
  }
) => {
  if (cwd === "/对话") lookedFor.push(relativePath)
  if (cwd === "/对话" && relativePath !== "借条.png")
    throw new VeskoraCaseFileError({ reason: "not_found", message: "" })
  const isPicture = length > 1
  if (isPicture && environmentId === ASLEEP) return new Promise<never>(() => undefined)
  if (isPicture) log.push(`${relativePath} begins`)
  await settled()
  if (isPicture) log.push(`${relativePath} ends`)
  return { data: "UE5H", totalBytes: 3, version: "1", mimeType: "image/png" }
}
vi.doMock("../../connection/computerMethod", () => ({ computerMethod: () => readChunk }))
const { findFile } = await import("./findFile")

const address = "http://192.168.1.5:3773/assets/a"
const answer = vi.fn(async () => new Response("PNG"))
vi.stubGlobal("fetch", answer)

const OLDER = undefined
const NEWER = {
  veskoraCaseFileTransfer: { version: 1, chunkBytes: 1000, maxFileBytes: 1000 },
  veskoraAttachmentTransfer: { version: 1, chunkBytes: 1000 }
} as never

const find = (
  path: string,
  around: Partial<Parameters<typeof findFile>[1]>,
  resource: AssetResource = { _tag: "media-file", threadId: ThreadId.make("t"), path },
  environmentId = OFFICE
) =>
  findFile(
    {
      name: path,
      mimeType: "image/png",
      environmentId,
      resource,
      inFolder: { cwd: "/案件", relativePath: path }
    },
    { address, capabilities: NEWER, isConnected: true, ...around }
  )

const textOf = async (found: ReturnType<typeof find>) => files.readText((await found)!.copy!)

it("a picture is shown from its computer if the phone has no room for a copy", async () => {
  const write = vi.spyOn(files, "write").mockRejectedValueOnce(new FullDisk(null))
  expect(await find("借条.png", {})).toEqual({ copy: null, address, isCurrent: false })
  expect(write).toHaveBeenCalledOnce()
  expect(await textOf(find("借条.png", {}))).toBe("PNG")
})

it.each([
  ["an error", () => new Response("", { status: 404 })],
  ["a web page", () => new Response("<!DOCTYPE html><title>404</title>")]
])("a picture whose address gives %s comes over the connection, or the next time", async (name, wrong) => {
  answer.mockImplementationOnce(async () => wrong())
  expect(await textOf(find(`${name} 1`, {}))).toBe("PNG")
  answer.mockImplementationOnce(async () => wrong())
  await expect(find(`${name} 2`, { capabilities: OLDER })).rejects.toThrow()
  expect(await textOf(find(`${name} 2`, { capabilities: OLDER }))).toBe("PNG")
})

it("a picture that this computer serves only in its own network is also seen elsewhere once it is on the phone", async () => {
  const elsewhere = { address: null, capabilities: OLDER }
  expect(await find("桌面.png", elsewhere)).toBeNull()
  const { copy } = (await find("桌面.png", { capabilities: OLDER }))!
  expect(await find("桌面.png", elsewhere)).toEqual({ copy, address: null, isCurrent: false })
})

it.each([
  ["of a reply", undefined, ["1", "3", "2"]],
  [
    "that were sent along",
    (attachmentId: string) => ({ _tag: "attachment", attachmentId }) as const,
    ["3", "2", "1"]
  ]
] as const)(
  "pictures %s come over the connection one after another, and next the one that was asked for last",
  async (_, resourceOf, order) => {
    log.length = 0
    const all = ["1", "2", "3"].map((name) => textOf(find(name, { address: null }, resourceOf?.(name))))
    expect(await Promise.all(all)).toEqual(["PNG", "PNG", "PNG"])
    expect(log).toEqual(order.flatMap((name) => [`${name} begins`, `${name} ends`]))
  }
)

it("a computer that has fallen asleep holds up no pictures of another", async () => {
  void find("1", { address: null }, undefined, ASLEEP)
  await settled()
  expect(await textOf(find("在办公室.png", { address: null }))).toBe("PNG")
})

it("a film comes no further once it is closed, and anew when it is opened again at once", async () => {
  const onProgress = vi.fn()
  const watch = (closed: AbortSignal) => find("录像.mp4", { address: null, player: { closed, onProgress } })
  const closing = new AbortController()
  const first = watch(closing.signal)
  closing.abort()
  const again = textOf(watch(new AbortController().signal))
  await expect(first).rejects.toThrow(DownloadCancelled)
  expect(await again).toBe("PNG")
  expect(onProgress.mock.calls).toEqual([[3, 3]])
})

it("if nobody knows in which folder an answer was written, a picture is shown only if the other one has none of its name", async () => {
  const findIn = (relativePath: string) =>
    findFile(
      {
        name: relativePath,
        mimeType: "image/png",
        environmentId: OFFICE,
        resource: { _tag: "media-file", threadId: ThreadId.make("t"), path: `/案件/${relativePath}` },
        inFolder: { cwd: "/案件", relativePath },
        namesake: { cwd: "/对话", relativePath }
      },
      { address: null, capabilities: NEWER, isConnected: true }
    )
  expect(await findIn("借条.png")).toBeNull()
  expect(await textOf(findIn("转账.png"))).toBe("PNG")
  // The second time, the computer is not asked again: it may sleep by then.
  expect(await textOf(findIn("转账.png"))).toBe("PNG")
  expect(lookedFor).toEqual(["借条.png", "转账.png"])
})
