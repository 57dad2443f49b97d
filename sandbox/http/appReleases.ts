import { APP_RELEASE_ELEMENT, APP_RELEASE_PATH, type AppRelease } from "@quarnix/contracts/account/appRelease"
import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import { createHash } from "node:crypto"
import { readFileSync, statSync } from "node:fs"
import * as path from "node:path"
import { FaultSwitches, NO_SERVICE_FAULTS } from "../faults.ts"
import type { Service } from "./service.ts"

/** Which release of the browser app a folder holds. Another build in it is another release. */
export class AppReleases {
  readonly #page: string
  #published: { readonly times: number; readonly at: Date } | null = null

  constructor(folder: string) {
    this.#page = path.join(folder, "index.html")
  }

  get current(): AppRelease {
    const build = createHash("sha256").update(readFileSync(this.#page)).digest("hex").slice(0, 16)
    return this.#published === null
      ? { id: build, createdAt: statSync(this.#page).mtime.toISOString() }
      : { id: `${build}-${this.#published.times}`, createdAt: this.#published.at.toISOString() }
  }

  /** The first page of the app, which says to which release it belongs. */
  get page(): string {
    const { createdAt, id } = this.current
    return readFileSync(this.#page, "utf8").replace(
      "<head>",
      `<head><meta name="${APP_RELEASE_ELEMENT}" content="${id} ${createdAt}">`
    )
  }

  /** The same build as a new release, to see what the app does then. */
  publishAgain(): void {
    this.#published = { times: (this.#published?.times ?? 0) + 1, at: new Date() }
  }
}

export const appReleaseService = (releases: AppReleases): Service => ({
  name: "应用更新",
  faults: new FaultSwitches(NO_SERVICE_FAULTS),
  buttons: {
    publish: { label: "发布新版本", press: Effect.sync(() => releases.publishAgain()) }
  },
  routes: [
    HttpRouter.route(
      "GET",
      APP_RELEASE_PATH,
      Effect.sync(() =>
        HttpServerResponse.jsonUnsafe(releases.current, { headers: { "cache-control": "no-store" } })
      )
    )
  ]
})
