import { expect } from "vitest"
import { journey } from "./journey.ts"

journey("the app opens, and knows after a reload what its database kept", async ({ phone }) => {
  await phone.getByRole("heading", { name: "梧岚" }).waitFor()
  const kept = await phone.getByText("首次打开：").textContent()
  // The moment is shown to the second.
  await phone.waitForTimeout(1100)
  await phone.reload()
  expect(await phone.getByText("首次打开：").textContent()).toBe(kept)
})
