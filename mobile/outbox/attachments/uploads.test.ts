import type { ConnectionState } from "@quarnix/client-runtime/connection/connectionState"
import { startPhone } from "@quarnix/client-runtime/connection/phone.testing"
import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { EnvironmentCacheStore } from "@quarnix/client-runtime/platform/persistence"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { ShellSnapshotLoader } from "@quarnix/client-runtime/state/shell/shellSnapshotHttp"
import { ThreadSnapshotLoader } from "@quarnix/client-runtime/state/threads/threadSnapshotHttp"
import { ThreadId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as SecureRandom from "effect/crypto/SecureRandom"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Atom from "effect/reactivity/Atom"
import { RpcClientError } from "effect/rpc/RpcClientError"
import * as Scope from "effect/Scope"
import { SocketCloseError } from "effect/socket/Socket"
import { afterAll, afterEach, expect, it, vi } from "vitest"
import { pairPhone, startTestSandbox } from "../../../sandbox/computers/sandbox.testing.ts"
import type { ConsoleComputer } from "../../../sandbox/console/consoleComputer.ts"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import type { DraftComposerAttachment } from "./draftAttachment"

// The app's own connections, real sockets, and computers that take files in pieces or at an address.

const sandbox = await startTestSandbox()
const scope = Effect.runSync(Scope.make())
const phone = await Effect.runPromise(Scope.provide(startPhone, scope))
vi.doMock("../../connection/runtime/connectionRuntime", () => ({
  connectionAtomRuntime: Atom.runtime(
    Layer.mergeAll(
      Layer.succeed(EnvironmentRegistry, phone.registry),
      Layer.mock(EnvironmentCacheStore, {}),
      Layer.mock(ShellSnapshotLoader, {}),
      Layer.mock(ThreadSnapshotLoader, {}),
      Layer.succeed(
        SecureRandom.SecureRandom,
        SecureRandom.make((size) => crypto.getRandomValues(new Uint8Array(size)))
      )
    )
  )
}))
const { serverEnvironment } = await import("../../connection/environmentServers")
const { ensureLocalAttachmentFile } = await import("../../connection/assets/assetUrlAttachments")
const { attachmentEnvironment } = await import("../../connection/assets/attachmentEnvironment")
const { isComposerAttachmentFileRetained } = await import("./attachmentFiles")
const { prepareTurnAttachments } = await import("./prepareTurnAttachments")
const { uploadRoadTo } = await import("./uploadRoads")
const { uploadAhead } = await import("./AttachmentUploads")
const { composerDrafts, getComposerDraftSnapshot } = await import("../drafts/composerDrafts")
const { mergeComposerDraftContent } = await import("../drafts/draftChanges")

const pair = async (computer: ConsoleComputer) => {
  const { pairingLink } = await Effect.runPromise(computer.state)
  const environmentId = await Effect.runPromise(phone.pair(pairingLink))
  await Effect.runPromise(phone.until(environmentId, ({ phase }: ConnectionState) => phase === "connected"))
  const config = serverEnvironment.configValueAtom(environmentId)
  appAtomRegistry.mount(config)
  await vi.waitFor(() => expect(appAtomRegistry.get(config)).not.toBeNull())
  const other = await pairPhone(computer)
  const socket = await other.connect()
  return {
    environmentId,
    capabilities: appAtomRegistry.get(config)!.environment.capabilities,
    /** What the computer holds under an id, as any other client sees it. Null when there is nothing. */
    held: async (attachmentId: string): Promise<Uint8Array | null> => {
      const resource = { _tag: "attachment", attachmentId }
      const found = await socket.call<any>(WS_METHODS.assetsCreateUrl, { resource }).catch(() => null)
      if (found === null) return null
      return new Uint8Array(await (await other.fetch(found.relativeUrl)).arrayBuffer())
    }
  }
}
const office = await pair(sandbox.office)
const home = await pair(sandbox.home)

afterEach(() => {
  sandbox.office.faults.reset()
  sandbox.home.faults.reset()
})
afterAll(async () => {
  await Effect.runPromise(Scope.close(scope, Exit.void))
  await sandbox.stop()
})

let attached = 0
const attach = async (sizeBytes: number): Promise<DraftComposerAttachment & { bytes: Uint8Array }> => {
  const id = `a${++attached}`
  const fileUri = `document/composer-attachments/${id}` as const
  const bytes = Uint8Array.from({ length: sizeBytes }, (_, index) => (index * attached) % 251)
  await files.write(fileUri, bytes)
  return { id, type: "file", name: "合同.pdf", mimeType: "application/pdf", sizeBytes, fileUri, bytes }
}

/** Uploads attachments, and remembers what it is asked to save, as a queued message does. */
const prepare = async (
  computer: typeof office,
  attachments: ReadonlyArray<DraftComposerAttachment>,
  more: Partial<Parameters<typeof prepareTurnAttachments>[0]> = {}
) => {
  let kept = attachments
  const keepUploads = async (next: ReadonlyArray<DraftComposerAttachment>) => {
    kept = next
    return true
  }
  const turn = await prepareTurnAttachments({ ...computer, attachments, keepUploads, ...more }).catch(
    (error: Error) => error.message
  )
  const ids = Array.isArray(turn) ? turn.map((each) => ("id" in each ? each.id : "inline")) : turn
  return { ids, kept }
}

it.each([
  ["in pieces", office],
  ["at an address", home]
])("a file arrives %s as it is, and is not sent again", async (_, computer) => {
  const file = await attach(1_300_000)
  const path = file.fileUri as FilePath
  // The message may be deleted during the upload, but its file must not be.
  const wasHeld = new Set<boolean>()
  const onProgress = () => wasHeld.add(isComposerAttachmentFileRetained(path))
  const { ids, kept } = await prepare(computer, [file], { onProgress })
  expect([[...wasHeld], isComposerAttachmentFileRetained(path)]).toEqual([[true], false])
  expect(await computer.held(ids![0]!)).toEqual(file.bytes)
  await files.remove("document/composer-attachments")
  expect((await prepare(computer, kept)).ids).toEqual(ids)
})

it("a picture that was sent is shown from the phone, until it is taken back", async () => {
  const { bytes, ...file } = await attach(1000)
  const readChunk = () => Promise.reject(new Error("asked the computer"))
  const shown = (attachmentId: string) =>
    ensureLocalAttachmentFile({ ...office, attachmentId, readChunk }).then(files.readBytes)
  const picture = { ...file, type: "image", name: "借条.png", mimeType: "image/png", previewUri: "" } as const
  const { ids } = await prepare(office, [picture])
  await files.remove(picture.fileUri as FilePath)
  expect(await shown(ids![0]!)).toEqual(bytes)
  await uploadRoadTo(office.environmentId, office.capabilities).forget(ids![0]!)
  await expect(shown(ids![0]!)).rejects.toThrow("asked the computer")
})

it("a file that no conversation will show leaves no copy on the phone", async () => {
  const { bytes: _, ...file } = await attach(1000)
  const picture = { ...file, type: "image", name: "借条.png", mimeType: "image/png", previewUri: "" } as const
  const copies = async () => (await files.list("cache/attachments")).length
  await files.remove("cache/attachments")
  const road = uploadRoadTo(office.environmentId, office.capabilities)
  await road.send(picture, new AbortController().signal, () => undefined)
  expect(await copies()).toBe(0)
})

it("a file begins anew whose pieces the computer has lost", async () => {
  sandbox.office.faults.set({
    calls: [
      {
        call: WS_METHODS.veskoraAttachmentsAppendChunk,
        as: "refuse",
        message: "上传已过期，请重新上传。",
        details: { reason: "expired" },
        times: 3
      }
    ]
  })
  const file = await attach(10)
  const { ids } = await prepare(office, [file])
  expect(await office.held(ids![0]!)).toEqual(file.bytes)
})

it.each(["drop-before", "drop-after"] as const)(
  "a file arrives whole although the connection is lost on the way: %s",
  async (as) => {
    const calls = [{ call: WS_METHODS.veskoraAttachmentsAppendChunk, as, times: 1 }]
    const file = await attach(1_300_000)
    const read = vi.spyOn(files, "readBytes")
    sandbox.office.faults.set({ calls })
    const { ids } = await prepare(office, [file])
    expect(await office.held(ids![0]!)).toEqual(file.bytes)
    // Never more than one piece at a time, however large the file.
    const longest = Math.max(...read.mock.calls.map(([, range]) => range!.end - range!.start))
    expect(longest).toBeLessThanOrEqual(office.capabilities.veskoraAttachmentTransfer!.chunkBytes)
  }
)

it("a piece that was on its way for long each time when the connection was lost is sent again", async () => {
  vi.useFakeTimers({ toFake: ["Date"] })
  const loseAfterLong = async () => {
    vi.setSystemTime(Date.now() + 40_000)
    throw new RpcClientError({ reason: new SocketCloseError({ code: 1006 }) })
  }
  vi.spyOn(attachmentEnvironment, "appendChunk")
    .mockImplementationOnce(loseAfterLong)
    .mockImplementationOnce(loseAfterLong)
  const file = await attach(10)
  const { ids } = await prepare(office, [file]).finally(() => vi.useRealTimers())
  expect(await office.held(ids![0]!)).toEqual(file.bytes)
})

it("what the computer cannot read says why, and is sent anew by the next try", async () => {
  sandbox.office.faults.set({ on: ["cannot-read"] })
  const onStatus = vi.fn()
  const { ids, kept } = await prepare(office, [await attach(10)], { onStatus })
  expect(ids).toBe("这份文件打不开，请换一份。")
  expect(onStatus).toHaveBeenLastCalledWith(kept[0]!.id, "failed", ids)
  sandbox.office.faults.reset()
  expect((await prepare(office, kept)).ids).toEqual([
    expect.not.stringMatching(kept[0]!.uploadedAttachmentId!)
  ])
})

it("of several files those that have arrived are not sent again when the next one fails", async () => {
  const [first, second] = [await attach(10), await attach(10)]
  const refused = {
    call: WS_METHODS.veskoraAttachmentsBeginUpload,
    as: "refuse",
    message: "电脑正忙"
  } as const
  const { ids, kept } = await prepare(office, [first, second], {
    onProgress: () => sandbox.office.faults.set({ calls: [refused] })
  })
  expect(ids).toBe("电脑正忙")
  sandbox.office.faults.reset()
  const again = await prepare(office, kept)
  expect(again.ids).toEqual([kept[0]!.uploadedAttachmentId, expect.any(String)])
  expect(kept[1]).toBe(second)
})

it.each([
  ["in pieces", office],
  ["at an address", home]
])("of a message that has changed meanwhile nothing stays there: %s", async (_, computer) => {
  let uploaded = ""
  const { ids } = await prepare(computer, [await attach(10)], {
    keepUploads: async ([file]) => {
      uploaded = file!.uploadedAttachmentId!
      return false
    }
  })
  expect([ids, await computer.held(uploaded)]).toEqual([null, null])
})

it("one that is given up half way says nothing more", async () => {
  const controller = new AbortController()
  const keepUploads = vi.fn()
  const { ids } = await prepare(office, [await attach(1_300_000)], {
    signal: controller.signal,
    onProgress: () => controller.abort(),
    keepUploads
  })
  expect(ids).toBeNull()
  expect(keepUploads).not.toHaveBeenCalled()
})

it("a file of a message that is still being written goes on after a break where it was", async () => {
  const { bytes, ...file } = await attach(1_300_000)
  const begin = vi.spyOn(attachmentEnvironment, "beginUpload")
  const key = scopedThreadKey(office.environmentId, ThreadId.make("thread"))
  const end = uploadAhead()
  await composerDrafts.ensureLoaded()
  sandbox.office.faults.set({
    calls: [{ call: WS_METHODS.veskoraAttachmentsAppendChunk, as: "drop-after", times: 1 }]
  })
  composerDrafts.change((drafts) => mergeComposerDraftContent(drafts, key, { text: "", attachments: [file] }))
  const uploaded = () => getComposerDraftSnapshot(key).attachments[0]?.uploadedAttachmentId
  await vi.waitFor(() => expect(uploaded()).toBeDefined(), 60_000)
  expect(await office.held(uploaded()!)).toEqual(bytes)
  expect(begin).toHaveBeenCalledOnce()
  begin.mockRestore()
  end()
})
