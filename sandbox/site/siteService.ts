import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Record from "effect/Record"
import { FaultSwitches, NO_SERVICE_FAULTS } from "../faults.ts"
import type { Service } from "../http/service.ts"
import { pageHtml, SITE_PAGES } from "./pages.ts"

/** A site does not want to be shown inside others. */
const html = (text: string, status = 200) =>
  HttpServerResponse.text(text, { status, contentType: "text/html", headers: { "x-frame-options": "DENY" } })

/** The pages of the product's own site that the app shows. */
export const siteService = (): Service => ({
  name: "产品网站",
  faults: new FaultSwitches(NO_SERVICE_FAULTS),
  routes: [
    ...Record.toEntries(SITE_PAGES).map(([path, page]) =>
      HttpRouter.route("GET", path, html(pageHtml(page)))
    ),
    // One of their links leads to a page that is no more.
    HttpRouter.route("GET", "/legal/*", html("<h1>404</h1>", 404))
  ]
})
