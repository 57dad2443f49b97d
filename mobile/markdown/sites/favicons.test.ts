import { expect, it } from "vitest"
import { faviconUrlForOrigin, toolActivityPicture } from "./favicons"
import { resolveMarkdownLinkIcon } from "./linkIcon"

const iconOf = (host: string, service?: string) => faviconUrlForOrigin(`https://${host}`, service)
const SERVICE = "https://icons.test"

it.each([
  "1.2.3.4",
  "example.com.",
  "例子.中国",
  "example.com:444",
  "[2001:4:112::1]",
  "[2001:1::2]",
  "[2a00:1::1]",
  "[64:ff9b::102:304]"
])("an icon service may hear of %s, where the build names one", (host) => {
  expect(iconOf(host, SERVICE)).toMatch(/^https:\/\/icons\.test\/[^?]+\?domain=[^&:[]+&sz=32$/)
  expect(iconOf(host)).toBeNull()
})

it.each([
  "10.1.2.3",
  "0x0a010203",
  "100.64.0.1",
  "203.0.113.9",
  "[::1]",
  "[fe80::1]",
  "[fd12::1]",
  "[::ffff:192.168.1.1]",
  "[64:ff9b::c0a8:101]",
  "[2001:db8::1]",
  "[2002::1]",
  "[3fff::1]",
  "[2001:2::1]",
  "printer",
  "nas.local",
  "router.home.arpa",
  "office.tail1234.ts.net",
  "abc.onion",
  "site.test",
  "x.internal",
  "example.com.."
])("the icon service never hears of %s", (host) => {
  expect(iconOf(host, SERVICE)).toBeNull()
})

it.each([
  ["dark", { faviconUrl: "data:image/png,l", faviconUrlDark: "data:image/png,d" }, "data:image/png,d"],
  ["dark", { faviconUrl: "data:image/png,l", faviconUrlDark: "https://a.cn/d.png" }, "data:image/png,l"],
  ["light", { faviconUrl: "https://a.cn/i.png?case=1" }, null],
  ["light", {}, null]
] as const)("in %s the picture of a step with %j is %s", (appearance, icon, url) => {
  const pageUrl = "https://law.example.cn/a"
  expect(toolActivityPicture({ _tag: "website", pageUrl, ...icon }, appearance)).toBe(url)
})

it("knows a site's mark by its whole name", () => {
  const hosts = ["github.com", "gist.GitHub.com", "notgithub.com", "github.com.example.cn"]
  expect(hosts.map(resolveMarkdownLinkIcon)).toEqual(["github", "github", null, null])
})
