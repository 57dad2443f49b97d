import { journeyOnAndroidAlone } from "./kit/journey.ts"
import { openMe } from "./kit/places.ts"
import { signInAlone } from "./kit/signingIn.ts"

// What the phone's system does to the app, or says of it.

journeyOnAndroidAlone(
  "an update of the app knows for which service it was installed",
  async ({ phone, sandbox }) => {
    await phone.getByRole("textbox", { name: "手机号" }).waitFor()
    phone.runningUpdate = "0198f2c4-5d10-7a3e-9c41-2f6d8e0b7a55"
    await phone.goto(sandbox.app)
    await signInAlone(phone, sandbox)
    await openMe(phone)
    await phone.getByText(/^版本 1\.0\.0/).waitFor()
  }
)
