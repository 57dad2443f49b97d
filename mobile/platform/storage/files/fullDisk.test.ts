import { expect, it } from "vitest"
import { sayingFullDisk } from "./fullDisk"

it.each([
  ["Android's file system", new Error("java.io.IOException: write failed: ENOSPC (No space left on device)")],
  ["its databases", new Error("Error code 13: database or disk is full")],
  ["a browser", new DOMException("The current storage usage is too large.", "QuotaExceededError")]
])("says what to do when the disk is full for %s", async (_, error) => {
  await expect(sayingFullDisk(Promise.reject(error))).rejects.toThrow("存储空间不足，请腾出一些空间后再试。")
})

it("leaves any other failure as it is", async () => {
  const error = new Error("The file is locked.")
  await expect(sayingFullDisk(Promise.reject(error))).rejects.toBe(error)
})
