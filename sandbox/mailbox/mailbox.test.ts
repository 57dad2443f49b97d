import { expect, it } from "vitest"
import { openStore } from "../store.ts"
import { temporaryFolder } from "../temporaryFolder.testing.ts"
import { Mailbox } from "./mailbox.ts"

it("gives up what nobody has fetched, and nothing that has arrived", () => {
  const store = openStore(temporaryFolder())
  const mailbox = new Mailbox(store)
  const [arrived, lost] = ["0b0c7c5e-6f3c-4c7e-9a51-2f6f2f0f6a01", "0b0c7c5e-6f3c-4c7e-9a51-2f6f2f0f6a02"]
  for (const id of [arrived, lost]) mailbox.post("account", { id, to: "cmd:office", body: "AAAA" }, true)
  mailbox.ack("account", "cmd:office", [arrived])
  mailbox.expire("account", [arrived, lost])
  expect(mailbox.receipts("account", [arrived, lost]).map(({ status }) => status)).toEqual([
    "delivered",
    "expired"
  ])
  expect(mailbox.fetch("account", "cmd:office", 10)).toEqual([])
  store.close()
})
