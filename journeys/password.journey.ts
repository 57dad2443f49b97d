import type { Page } from "playwright-core"
import { expect, vi } from "vitest"
import { journey } from "./kit/journey.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { askForCode, isSignedIn, KNOWN_PHONE, signOut } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

/**
 * Everything that the page has put where another program, or a copy of the browser's files, could read it: the text
 * found at each place.
 */
const plainStorage = async (page: Page): Promise<ReadonlyMap<string, string>> => {
  const cookies = JSON.stringify(await page.context().cookies())
  const kept = await page.evaluate(async () => {
    const texts: Array<[place: string, text: string]> = [
      ["the address", location.href],
      ["localStorage", JSON.stringify(localStorage)],
      ["sessionStorage", JSON.stringify(sessionStorage)]
    ]
    const latin = new TextDecoder("latin1")

    const textOf = (value: unknown): string => {
      if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) return latin.decode(value)
      if (typeof value !== "object" || value === null) return String(value)
      return Object.entries(value)
        .map(([key, member]) => `${key}: ${textOf(member)}`)
        .join("\n")
    }
    const settled = <A>(request: IDBRequest<A>) =>
      new Promise<A>((resolve, reject) => {
        request.addEventListener("success", () => resolve(request.result))
        request.addEventListener("error", () => reject(request.error))
      })
    for (const { name } of await indexedDB.databases()) {
      const database = await settled(indexedDB.open(name!))
      for (const store of database.objectStoreNames) {
        const objects = database.transaction(store).objectStore(store)
        const [keys, values] = [objects.getAllKeys(), objects.getAll()]
        texts.push([`IndexedDB ${name}/${store}`, textOf([await settled(keys), await settled(values)])])
      }
      database.close()
    }

    const readFolder = async (folder: FileSystemDirectoryHandle, path: string): Promise<void> => {
      for await (const handle of folder.values()) {
        const place = `${path}/${handle.name}`
        if (handle instanceof FileSystemDirectoryHandle) await readFolder(handle, place)
        else if (handle instanceof FileSystemFileHandle)
          texts.push([place, latin.decode(await (await handle.getFile()).arrayBuffer())])
      }
    }
    await readFolder(await navigator.storage.getDirectory(), "file ")
    return texts
  })
  return new Map([["cookies", cookies], ...kept])
}

journey(
  "a forgotten password is replaced, and no secret is left where it can be read",
  async ({ phone, sandbox }) => {
    const logged: Array<string> = []
    const requested: Array<string> = []
    const signIns: Array<Promise<{ readonly token: string }>> = []
    phone.on("console", (message) => logged.push(message.text()))
    phone.on("request", (request) => requested.push(request.url()))
    phone.on("response", (response) => {
      if (/\/auth\/(?:reset|password)$/.test(response.url()) && response.ok()) signIns.push(response.json())
    })

    await phone.getByRole("tab", { name: "密码登录" }).click()
    await enter(phone, "手机号", KNOWN_PHONE)
    await enter(phone, "密码", "forgotten horse")
    await press(phone, "登录")
    await reads(phone, "手机号或密码错误")

    await press(phone, "忘记密码？")
    await askForCode(phone, KNOWN_PHONE)
    const code = await consoleOf(sandbox).smsCode(KNOWN_PHONE)
    await enter(phone, "验证码", code)
    await enter(phone, "新密码", "7 signs")
    await press(phone, "重设并登录")
    await reads(phone, "密码长度需为 8–64 位")
    const password = "correct horse battery"
    await enter(phone, "新密码", password)
    await press(phone, "重设并登录")
    await isSignedIn(phone)
    await press(phone, "先不连")

    await signOut(phone)
    await phone.getByRole("tab", { name: "密码登录" }).click()
    await enter(phone, "手机号", KNOWN_PHONE)
    await enter(phone, "密码", password)
    await press(phone, "登录")
    await isSignedIn(phone)

    // The name is kept in the open, some time after it is shown: once it is found, the search reaches what is stored.
    const nameInBytes = new TextDecoder("latin1").decode(new TextEncoder().encode("沈律师"))
    const stored = await vi.waitFor(
      async () => {
        const places = await plainStorage(phone)
        if (places.values().some((text) => text.includes(nameInBytes))) return places
        throw new Error("The user's name was found nowhere in the open.")
      },
      { timeout: 30_000, interval: 200 }
    )

    const [first, second] = await Promise.all(signIns)
    const secrets = {
      "the first token": first!.token,
      "the second token": second!.token,
      "the SMS code": code,
      "the password": password,
      "the wrong password": "forgotten horse"
    }
    const places = [...stored, ["the log", logged.join("\n")], ["a request's address", requested.join("\n")]]
    // Names the secret and the place: what was found there stays out of this log, too.
    const found = places.flatMap(([place, text]) =>
      Object.entries(secrets).flatMap(([name, secret]) =>
        text!.includes(secret) ? `${name} in ${place}` : []
      )
    )
    expect(found).toEqual([])
  }
)
