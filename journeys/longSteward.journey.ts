import { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { Steward } from "../sandbox/computers/steward/steward.ts"
import { longSteward } from "./benches/longSteward.ts"
import { startMeasuredPhone } from "./benches/measuredPhone.ts"
import { journey } from "./kit/journey.ts"
import { toMainTabs } from "./kit/places.ts"

journey("a lawyer opens the case of one of a hundred cards, and comes back to her steward", async () => {
  const { openApp, page, stop } = await startMeasuredPhone({
    write: (computer) =>
      computer.documents.write("steward", VeskoraAssistantSnapshot, {
        ...new Steward(computer).snapshot(),
        ...longSteward(100, 200, Date.now())
      })
  })
  try {
    await openApp()
    await toMainTabs(page)
    await page.getByRole("button", { name: /^律助/ }).click()
    const card = page.getByRole("button", { name: /^案件：/ }).last()
    await card.click()
    await page.waitForURL(/\/cases\//)
    // At dusk, all is drawn anew, and also her steward behind the case.
    await page.emulateMedia({ colorScheme: "dark" })
    await page.waitForTimeout(1000)
    await page.goBack()
    await card.waitFor()
  } finally {
    await stop()
  }
})
