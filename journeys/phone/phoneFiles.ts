import { SharedObject } from "./sharedObject.ts"

/** The phone's own storage: what lies in it, by address. */
export type PhoneFiles = Map<string, Buffer>

/** The classes over which the app reads and writes files. A folder is there as soon as something lies in it. */
export const fileClasses = (stored: PhoneFiles) => {
  class Entry extends SharedObject {
    readonly uri: string
    constructor(uri: string) {
      super()
      this.uri = uri
    }
    validatePath() {}
  }

  class FileSystemFile extends Entry {
    get exists() {
      return stored.has(this.uri)
    }
    get size() {
      return stored.get(this.uri)?.length ?? 0
    }
    get modificationTime() {
      return 0
    }
    async text() {
      return stored.get(this.uri)!.toString()
    }
    async bytes() {
      return new Uint8Array(stored.get(this.uri)!)
    }
    async write(content: string | Uint8Array, { append = false }: { readonly append?: boolean } = {}) {
      const before = append ? (stored.get(this.uri) ?? Buffer.alloc(0)) : Buffer.alloc(0)
      stored.set(this.uri, Buffer.concat([before, Buffer.from(content as string)]))
    }
    delete() {
      stored.delete(this.uri)
    }
  }

  class FileSystemDirectory extends Entry {
    get #prefix() {
      return this.uri.endsWith("/") ? this.uri : `${this.uri}/`
    }
    get #inside() {
      return [...stored.keys()].filter((uri) => uri.startsWith(this.#prefix))
    }
    get exists() {
      return this.#inside.length > 0
    }
    create() {}
    info() {
      return { exists: this.exists, modificationTime: 0 }
    }
    listAsRecords() {
      const names = new Set(this.#inside.map((uri) => uri.slice(this.#prefix.length).split("/", 1)[0]!))
      return [...names].map((name) => {
        const uri = this.#prefix + name
        return { uri, isDirectory: !stored.has(uri) }
      })
    }
    delete() {
      for (const uri of this.#inside) stored.delete(uri)
    }
  }

  const moveAsync = async ({ from, to }: { readonly from: string; readonly to: string }) => {
    const content = stored.get(from)
    if (content === undefined) throw new Error("There is no file to move.")
    stored.set(to, content)
    stored.delete(from)
  }
  return { FileSystemFile, FileSystemDirectory, moveAsync }
}
