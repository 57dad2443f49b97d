import * as disk from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { afterAll, expect, it, vi } from "vitest"
// Imported with its ending: without it, this would be the module made for tests.
import { files } from "./files.ts"

const phone = vi.hoisted(() => ({ root: "", room: Infinity }))
phone.root = disk.mkdtempSync(path.join(tmpdir(), "veskora-files-"))
afterAll(() => disk.rmSync(phone.root, { recursive: true, force: true }))

vi.mock("expo-file-system", () => {
  class Entry {
    readonly uri: string
    constructor(uri: string) {
      this.uri = uri
    }
    get exists() {
      return disk.existsSync(this.uri)
    }
    create() {
      disk.mkdirSync(this.uri, { recursive: true })
    }
    delete() {
      disk.rmSync(this.uri, { recursive: true })
    }
    get size() {
      return disk.statSync(this.uri, { throwIfNoEntry: false })?.size ?? 0
    }
    listAsRecords() {
      return disk.readdirSync(this.uri).map((name) => ({ isDirectory: false, uri: this.uri + "/" + name }))
    }
    async text() {
      return disk.readFileSync(this.uri, "utf8")
    }
    /** Writes only as many bytes as there is room for. */
    async write(content: string | Uint8Array) {
      disk.writeFileSync(this.uri, typeof content === "string" ? content : content.subarray(0, phone.room))
    }
    open() {
      const handle = disk.openSync(this.uri, "w")
      return {
        writeBytes: async (bytes: Uint8Array) => {
          const written = disk.writeSync(handle, bytes.subarray(0, phone.room))
          if (written < bytes.length) throw new Error("write failed: ENOSPC (No space left on device)")
        },
        close: () => disk.closeSync(handle)
      }
    }
  }
  const folder = (name: string) => ({
    get uri() {
      return `${phone.root}/${name}/`
    }
  })
  return {
    File: Entry,
    Directory: Entry,
    FileMode: {},
    Paths: {
      cache: folder("cache"),
      document: folder("document"),
      get availableDiskSpace() {
        return phone.room
      }
    }
  }
})
vi.mock("expo-file-system/legacy", () => ({
  moveAsync: async ({ from, to }: { readonly from: string; readonly to: string }) => disk.renameSync(from, to)
}))

it("lets go of what an earlier start left half-written, and of nothing else", async () => {
  const put = (file: string) => {
    disk.mkdirSync(path.join(phone.root, path.dirname(file)), { recursive: true })
    disk.writeFileSync(path.join(phone.root, file), "half")
  }
  put("cache/unfinished/77.tmp")
  put("document/unfinished/77.tmp")
  put("document/thread-outbox/a.json")
  await files.write("cache/attachments/借条.pdf", "whole")
  await files.write("document/thread-outbox/b.json", "whole")
  await expect(
    files.writePieces("document/thread-outbox/b.json", () => Promise.reject(new Error("no network")))
  ).rejects.toThrow("no network")

  const left = disk.readdirSync(phone.root, { recursive: true, withFileTypes: true })
  expect(
    left.flatMap((entry) => (entry.isFile() ? [decodeURIComponent(entry.name)] : [])).toSorted()
  ).toEqual(["a.json", "b.json", "借条.pdf"])
  expect(await files.readText("document/thread-outbox/b.json")).toBe("whole")
})

it("keeps the old file where there is no room for the whole new one", async () => {
  await files.write("document/notes/a.m4a", Uint8Array.of(1, 2, 3))
  phone.room = 2
  await expect(files.write("document/notes/a.m4a", Uint8Array.of(4, 5, 6, 7))).rejects.toThrow("存储空间不足")
  // If a film has no room, not one piece of it is asked for over the network.
  const next = vi.fn()
  await expect(files.writePieces("cache/film.mp4", next, 3)).rejects.toThrow("存储空间不足")
  expect(next).not.toHaveBeenCalled()
  await expect(files.copy("document/notes/a.m4a", "cache/a.m4a")).rejects.toThrow("存储空间不足")
  phone.room = Infinity
  expect(disk.readFileSync(path.join(phone.root, "document/notes/a.m4a"))).toEqual(Buffer.of(1, 2, 3))
})

it("makes no folder for the copy of a file that is gone: a removed computer would seem to have papers there", async () => {
  await expect(
    files.copy("cache/case-files/office/a.pdf", "document/case-files/office/a.pdf")
  ).rejects.toThrow()
  expect(disk.existsSync(path.join(phone.root, "document/case-files"))).toBe(false)
})

it("lists thousands of files without holding up the screen", async () => {
  const folder = path.join(phone.root, "cache/years")
  disk.mkdirSync(folder)
  for (let file = 0; file < 3000; file++) disk.writeFileSync(path.join(folder, `${file}`), "图")
  let turns = 0
  const other = setInterval(() => turns++)
  expect(await files.list("cache/years")).toHaveLength(3000)
  clearInterval(other)
  expect(turns).toBeGreaterThan(0)
})
