import { afterAll, beforeAll, expect, it } from "vitest"
import { startTestRelay, type TestRelay } from "./relay.testing.ts"

let relay: TestRelay
let token: string
beforeAll(async () => {
  relay = await startTestRelay()
  token = relay.signIn("phone").token
})
afterAll(() => relay.stop())

/** Asks for a computer, and tells what comes first: a message, or the reason why the socket closes. */
const firstAnswer = (login: object | Array<string>, deviceId: string) =>
  new Promise<string>((resolve) => {
    const socket = new WebSocket(`${relay.origin.replace("http", "ws")}/v1/relay/mobile`, login as never)
    socket.addEventListener("open", () => {
      socket.send(JSON.stringify({ type: "mobile_hello", device_id: deviceId }))
    })
    socket.addEventListener("message", ({ data }) => {
      resolve(JSON.parse(data).type)
      socket.close()
    })
    socket.addEventListener("close", ({ code, reason }) => resolve(`${code} ${reason}`))
  })

const OFFICE = "the office"

it.each([
  [
    "a phone with a header",
    () => ({ headers: { authorization: `Bearer ${token}` } }),
    OFFICE,
    "session_offer"
  ],
  ["a browser with a protocol", () => ["veskora-relay", `bearer.${token}`], OFFICE, "session_offer"],
  ["somebody else", () => ["veskora-relay", "bearer.guessed"], OFFICE, "4001 token_invalid"],
  ["a phone that asks for nobody", () => ["veskora-relay", `bearer.${token}`], "?", "4404 device_not_online"]
])("answers %s", async (_, login, asked, answer) => {
  const deviceId = asked === OFFICE ? relay.office.relayDesk.deviceId : asked
  expect(await firstAnswer(login(), deviceId)).toBe(answer)
})
