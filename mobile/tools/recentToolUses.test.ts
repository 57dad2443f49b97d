import { expect, it } from "vitest"
import { setAccountSession } from "../account/accountSession"
import { loadRecentTools, recordRecentToolUsage } from "./recentToolUses"

it("two lawyers who share a phone each find the tools that they used themselves", async () => {
  const signIn = (id: string) => setAccountSession({ phase: "signedIn", user: { id } } as never)
  const titles = async () => (await loadRecentTools()).map(({ title }) => title)
  const use = (title: string) =>
    recordRecentToolUsage({
      tool: "calculator",
      title,
      detail: null,
      projectTitle: null,
      at: new Date().toISOString()
    })
  await signIn("shen")
  await use("诉讼费")
  await signIn("lu")
  expect(await titles()).toEqual([])
  await use("利息")
  await signIn("shen")
  expect(await titles()).toEqual(["诉讼费"])
  await signIn("lu")
  expect(await titles()).toEqual(["利息"])
})
