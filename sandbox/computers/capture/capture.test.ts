import { aacFrames } from "@quarnix/shared/aacFrames.testing"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { expect, it } from "vitest"
import { pairPhone, startTestSandbox } from "../sandbox.testing.ts"

it("writes down what the console says, and files it once in the case that it names", async () => {
  const { office, stop } = await startTestSandbox()
  const socket = await (await pairPhone(office)).connect()
  const wav = new TextEncoder().encode("RIFF, and a voice")
  const write = (mimeType: string, sound = wav) =>
    socket.call<any>("veskora.voice.transcribe", {
      audio: bytesToBase64Url(sound),
      mimeType,
      durationMs: 1000
    })
  const file = (commandId: string, text: string, projectId: string | null = null) =>
    socket.call<any>("veskora.capture.note", {
      commandId,
      text,
      projectId,
      recordedAt: "2026-03-02T09:30",
      durationMs: 1000
    })

  office.texts!["speech"]!.write("林知夏的社保记录要补")
  const { text } = await write("audio/wav")
  expect(text).toBe("林知夏的社保记录要补")
  expect(await write("audio/aac", aacFrames(2))).toMatchObject({ text })
  for (const mimeType of ["audio/aac", "audio/mp4"]) {
    await expect(write(mimeType)).rejects.toMatchObject([{ error: { reason: "unsupported" } }])
  }
  office.faults.set({ on: ["speech-part-missing"] })
  await expect(write("audio/wav")).rejects.toMatchObject([{ error: { reason: "component_missing" } }])

  const filed = await file("one", text)
  expect(filed).toMatchObject({ outcome: "filed", projectTitle: "林知夏与栎岸餐饮劳动争议" })
  expect(await file("one", text)).toEqual(filed)
  const place = { cwd: "劳动争议-林知夏", relativePath: filed.artifactId }
  expect(await socket.call("projects.readFile", place)).toMatchObject({ contents: text })

  const pending = await file("two", "买菜")
  expect(pending).toMatchObject({ outcome: "pending" })
  const { waiting } = await socket.call<any>("veskora.assistant.snapshot")
  expect(waiting[0]).toMatchObject({ id: pending.cardId, payload: { text: "买菜" } })
  await expect(file("three", text, "gone")).rejects.toMatchObject([{ error: { code: "not_found" } }])
  socket.close()
  await stop()
})
