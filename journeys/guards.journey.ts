import { expect } from "vitest"
import { journey } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"

journey(
  "markup that gets into the page runs no script, and requests do not say which file is read",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox, sandbox.computers[0]!)
    const requests: Array<Promise<string | null>> = []
    phone.on("request", (request) => requests.push(request.headerValue("referer").catch(() => null)))
    await phone.goto(`${sandbox.app}/conversations?fullPath=离婚协议.docx`)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    expect((await Promise.all(requests)).filter((referer) => referer?.includes("fullPath"))).toEqual([])

    const isRun = phone.evaluate(
      () =>
        new Promise<boolean>((resolve) => {
          addEventListener("smuggled", () => resolve(true))
          setTimeout(() => resolve(false), 1000)
          const attack = `dispatchEvent(new Event("smuggled"))`
          document.body.insertAdjacentHTML("beforeend", `<img src="data:," onerror='${attack}'>`)
        })
    )
    expect(await isRun).toBe(false)
  }
)
