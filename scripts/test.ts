import { bundle, compilePhoneBundle, phoneBundle } from "./bundle.ts"
import { provideChromium } from "./chromium.ts"
import { whyNoHermes } from "./hermes.ts"
import { checkSources, sayHowItWent, step, vitest } from "./steps.ts"

/** The journeys in browsers. They wait for the unit tests: beside those, a page would take seconds for every step. */
const journeys = async (others: Promise<unknown>) => {
  const ready = await Promise.all([
    step("browser bundle", () => bundle("web")),
    step("Chromium", provideChromium)
  ])
  await others
  if (ready.every(Boolean)) await vitest("journeys", "journeys/vitest.config.ts")
  else console.log("        The journeys were not made.")
}

/** The journeys with the app for Android. They wait for the unit tests, which their many programs would slow down. */
const phone = async (unitTests: Promise<unknown>) => {
  if (!(await step("Android bundle", phoneBundle))) return
  const journeysMade = unitTests.then(() => vitest("Android journeys", "journeys/phone/vitest.config.ts"))
  await Promise.all([step("Android bytecode", compilePhoneBundle), journeysMade])
}

const noHermes = await whyNoHermes()
if (noHermes !== undefined) {
  console.log(`        No screen is opened in the engine of phones: ${noHermes}.`)
  delete process.env["HERMES"]
}

const unitTests = vitest("unit tests", "vitest.config.ts")
const sources = checkSources()
await Promise.all([phone(unitTests), journeys(Promise.all([unitTests, sources]))])

sayHowItWent()
