import { APP_RELEASE_ELEMENT, APP_RELEASE_PATH, type AppRelease } from "@quarnix/contracts/account/appRelease"
import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import { createHash, randomUUID } from "node:crypto"
import { readFileSync, statSync } from "node:fs"
import * as path from "node:path"
import { FaultSwitches, NO_SERVICE_FAULTS } from "../faults.ts"
import type { Service } from "../http/service.ts"
import { phoneUpdateRoutes, type Publication, UNSIGNED, WRONGLY_SIGNED } from "./phoneUpdates.ts"

/** Which release of the browser app a folder holds. Another build in it is another release. */
export class AppReleases {
  readonly #page: string
  #published: Publication | null = null

  constructor(folder: string) {
    this.#page = path.join(folder, "index.html")
  }

  get current(): AppRelease {
    const build = createHash("sha256").update(readFileSync(this.#page)).digest("hex").slice(0, 16)
    return this.#published === null
      ? { id: build, createdAt: statSync(this.#page).mtime.toISOString() }
      : { id: `${build}-${this.#published.id}`, createdAt: this.#published.at.toISOString() }
  }

  /** Null while the first release is the newest. */
  get published(): Publication | null {
    return this.#published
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
    this.#published = { id: randomUUID(), at: new Date() }
  }
}

export const appReleaseService = (releases: AppReleases): Service => {
  const faults = new FaultSwitches(NO_SERVICE_FAULTS)
  return {
    name: "应用更新",
    faults,
    buttons: {
      publish: { label: "发布新版本", press: Effect.sync(() => releases.publishAgain()) }
    },
    switches: { [UNSIGNED]: "给手机的新版本不签名", [WRONGLY_SIGNED]: "给手机的新版本签名不对" },
    routes: [
      HttpRouter.route(
        "GET",
        APP_RELEASE_PATH,
        Effect.sync(() =>
          HttpServerResponse.jsonUnsafe(releases.current, { headers: { "cache-control": "no-store" } })
        )
      ),
      ...phoneUpdateRoutes(() => releases.published, faults)
    ]
  }
}
