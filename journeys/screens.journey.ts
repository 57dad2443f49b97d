import { journey } from "./journey.ts"
import { press, reads, signInAlone } from "./signingIn.ts"

journey("a screen whose code did not arrive is loaded by trying again", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await phone.getByRole("tab", { name: "工具" }).click()
  await phone.getByRole("button", { name: /计算器$/ }).waitFor()
  await phone.route("**/*.js", (route) => route.abort())
  await phone.getByRole("button", { name: /计算器$/ }).click()
  await reads(phone, "这个页面出错了")
  await press(phone, "再试一次")
  await reads(phone, "这个页面出错了")
  await phone.unroute("**/*.js")
  await press(phone, "再试一次")
  await reads(phone, "选一个场景")
})
