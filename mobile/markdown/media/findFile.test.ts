import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import { findFile } from "./findFile"

it("is shown from its computer if the phone has no room for a copy", async () => {
  vi.stubGlobal("fetch", async () => new Response("PNG"))
  const picture = {
    name: "借条.png",
    mimeType: "image/png",
    environmentId: EnvironmentId.make("office"),
    resource: { _tag: "media-file", threadId: ThreadId.make("t"), path: "借条.png" }
  } as const
  const address = "http://192.168.1.5:3773/assets/a"
  const find = () => findFile(picture, { address, capabilities: undefined, isConnected: true })
  vi.spyOn(files, "write").mockRejectedValueOnce(new Error("存储空间不足"))
  expect(await find()).toEqual({ copy: null, address, isCurrent: false })
  expect(await find()).toEqual({ copy: expect.any(String), address: null, isCurrent: true })
})
