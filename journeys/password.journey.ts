import type { Page } from "playwright-core"
import { expect } from "vitest"
import { journey } from "./journey.ts"
import { askForCode, consoleOf, enter, GREETING, KNOWN_PHONE, press, reads, signOut } from "./signingIn.ts"

/** Everything that the page has put where another program, or a copy of the browser's files, could read it. */
const plainStorage = async (page: Page): Promise<string> => {
  const cookies = JSON.stringify(await page.context().cookies())
  const kept = await page.evaluate(async () => {
    const texts = [location.href, JSON.stringify(localStorage), JSON.stringify(sessionStorage)]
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
        texts.push(textOf(await settled(keys)), textOf(await settled(values)))
      }
      database.close()
    }

    const readFolder = async (folder: FileSystemDirectoryHandle): Promise<void> => {
      for await (const handle of folder.values()) {
        if (handle instanceof FileSystemDirectoryHandle) await readFolder(handle)
        else if (handle instanceof FileSystemFileHandle)
          texts.push(latin.decode(await (await handle.getFile()).arrayBuffer()))
      }
    }
    await readFolder(await navigator.storage.getDirectory())
    return texts.join("\n")
  })
  return cookies + kept
}

journey(
  "a forgotten password is replaced, and no secret is left where it can be read",
  async ({ phone, sandbox }) => {
    const logged: Array<string> = []
    const tokens: Array<string> = []
    phone.on("console", (message) => logged.push(message.text()))
    phone.on("response", async (response) => {
      if (/\/auth\/(?:reset|password)$/.test(response.url()) && response.ok())
        tokens.push((await response.json()).token)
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
    await reads(phone, GREETING)

    await signOut(phone)
    await phone.getByRole("tab", { name: "密码登录" }).click()
    await enter(phone, "手机号", KNOWN_PHONE)
    await enter(phone, "密码", password)
    await press(phone, "登录")
    await reads(phone, GREETING)

    // The name is kept in the open, and shown a moment before: once it is found, the search reaches what is stored.
    const nameInBytes = new TextDecoder("latin1").decode(new TextEncoder().encode("沈律师"))
    await expect.poll(async () => (await plainStorage(phone)).includes(nameInBytes)).toBe(true)
    const found = logged.join("\n") + (await plainStorage(phone))
    expect(tokens).toHaveLength(2)
    const secrets = [...tokens, code, password, "forgotten horse"]
    expect(secrets.filter((secret) => found.includes(secret))).toEqual([])
  }
)
