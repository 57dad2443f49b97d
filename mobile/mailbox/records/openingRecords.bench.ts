import { NONCE_BYTES } from "@quarnix/shared/crypto/cipher"
import { openSyncRecord, sealSyncRecord } from "@quarnix/shared/crypto/syncRecord"
import { webCipher } from "@quarnix/shared/crypto/webCipher"
import { randomBytes } from "node:crypto"
import { holdLimit } from "../../../scripts/limits.ts"
import { letScreenDraw } from "../../platform/screen/letScreenDraw.ts"
import { createRecordPull } from "./recordPull.ts"

// A lawyer opens the app on Monday, and the office has published all weekend. Opening that is timed beside the bare
// decryption of the same bytes, in turns, so that the ratio means the same on every machine.

const RECORDS = 1000
const LETTERS = 1365
/** The system runs threads as it likes. With fewer rounds, one of the two sides may not get a single fast one. */
const ROUNDS = 30
const MAX_RATIO = 4
const MAX_FRAME_MS = 50

const syncKey = randomBytes(32)
const plaintext = "案".repeat(LETTERS)
const records = await Promise.all(
  Array.from({ length: RECORDS }, async (_, index) => {
    const name = { collection: "case_overview", id: `office:case-${index}` }
    const sealing = { ...name, cipher: webCipher, syncKey, plaintext, nonce: randomBytes(NONCE_BYTES) }
    return {
      ...name,
      alg: "aes-256-gcm-v1",
      ciphertext: await sealSyncRecord(sealing),
      updatedAt: "2026-03-02T08:00:00Z",
      seq: index + 1
    }
  })
)

const { subtle } = globalThis.crypto
const bytes = new TextEncoder().encode(plaintext)
const [iv, keyBytes] = [randomBytes(NONCE_BYTES), randomBytes(32)]
const bareKey = await subtle.importKey("raw", keyBytes, "AES-GCM", false, ["encrypt", "decrypt"])
const sealed = await subtle.encrypt({ name: "AES-GCM", iv }, bareKey, bytes)

const decryptBare = async () => {
  for (let index = 0; index < RECORDS; index++) {
    const key = await subtle.importKey("raw", keyBytes, "AES-GCM", false, ["decrypt"])
    await subtle.decrypt({ name: "AES-GCM", iv }, key, sealed)
  }
}

const pullAll = async () => {
  const pull = createRecordPull({
    accountId: () => "chen",
    fetchPage: async (from) => {
      const page = records.slice(from, from + 200)
      return { records: page, cursor: page.at(-1)?.seq ?? from }
    },
    apply: async (some) => {
      for (const record of some) {
        await openSyncRecord({ cipher: webCipher, syncKey, ...record })
        await letScreenDraw()
      }
      return some.map(() => "applied")
    },
    onSealed: () => undefined,
    loadCursor: async () => null,
    saveCursor: async () => undefined
  })
  if ((await pull.pull()) !== RECORDS) throw new Error("Not every record was opened.")
}

const timed = async (work: () => Promise<void>) => {
  const began = performance.now()
  await work()
  return performance.now() - began
}

/** The longest time in which nothing else could run. */
const longestHold = async (work: () => Promise<void>) => {
  let [last, longest] = [performance.now(), 0]
  const look = () => {
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
  }
  const timer = setInterval(look, 1)
  await work()
  clearInterval(timer)
  look()
  return longest
}

const [bare, opened, held]: [Array<number>, Array<number>, Array<number>] = [[], [], []]
for (let round = 0; round < ROUNDS; round++) {
  bare.push(await timed(decryptBare))
  opened.push(await timed(pullAll))
  held.push(await longestHold(pullAll))
}
const floor = Math.min(...bare)
holdLimit({
  what: `opening ${RECORDS} sealed records of 4 KB`,
  measured: Math.min(...opened) / floor,
  most: MAX_RATIO,
  unit: "×",
  floor: `their bare decryption, ${floor.toFixed(0)} ms`
})
holdLimit({
  what: "the longest that anything waits meanwhile",
  measured: Math.min(...held),
  most: MAX_FRAME_MS,
  unit: "ms"
})
