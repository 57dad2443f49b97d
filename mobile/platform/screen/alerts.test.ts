import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest"
import { moveAppTo } from "../device/appState.testing"
import type { AlertButton } from "./alertQueue"
import { showAlert, withholdAlerts } from "./alerts.tsx"

interface Dialog {
  readonly title: string
  readonly buttons: ReadonlyArray<AlertButton>
  readonly onDismiss?: (() => void) | undefined
}

/** Android's dialogs: a new one closes the open one, and one that comes while the app is away never shows. */
const system = vi.hoisted(() => ({ isAppHere: true, open: null as Dialog | null }))

const close = () => {
  const closed = system.open
  system.open = null
  return closed
}

vi.mock("react-native", () => ({
  Alert: {
    alert: (title: string, _: unknown, buttons: Dialog["buttons"], { onDismiss }: Dialog) => {
      if (!system.isAppHere) return
      const before = close()
      system.open = { title, buttons, onDismiss }
      before?.onDismiss?.()
    }
  }
}))

const leave = () => {
  system.isAppHere = false
  moveAppTo("background")
}
const comeBack = () => {
  system.isAppHere = true
  moveAppTo("active")
}
const tap = (label: string) => close()!.buttons.find(({ text }) => text === label)!.onPress!()
/** Waits until the user can have read the alert. */
const read = () => void vi.advanceTimersByTime(350)
const press = (label: string) => {
  read()
  tap(label)
}

const answers: Array<string> = []
const ask = (title: string) =>
  showAlert(title, undefined, [
    { text: "不用了", style: "cancel", onPress: () => void answers.push(`${title}：不用了`) },
    { text: "照办", onPress: () => void answers.push(`${title}：照办`) }
  ])

beforeAll(() => void vi.useFakeTimers())
beforeEach(() => void answers.splice(0))
afterAll(() => void vi.useRealTimers())

it("a question is answered by nobody but the user, and the next alert waits for that", () => {
  ask("删除")
  showAlert("会话在别处改了名")
  expect([system.open?.title, answers]).toEqual(["删除", []])
  press("照办")
  expect([system.open?.title, answers]).toEqual(["会话在别处改了名", ["删除：照办"]])
  press("知道了")
  expect(system.open).toBeNull()
  ask("归档")
  read()
  close()!.onDismiss!()
  expect(answers).toEqual(["删除：照办", "归档：不用了"])
})

it("the second of two taps, or one beside an alert that has only just come, answers nothing", () => {
  showAlert("会话在别处改了名")
  ask("删除")
  press("知道了")
  vi.advanceTimersByTime(300)
  tap("照办")
  vi.advanceTimersByTime(300)
  close()!.onDismiss!()
  expect([system.open?.title, answers]).toEqual(["删除", []])
  press("不用了")
  expect([system.open, answers]).toEqual([null, ["删除：不用了"]])
})

it("a tap on an alert that has only just come answers nothing, even if a busy app hears of it late", async () => {
  vi.useRealTimers()
  ask("删除")
  const isHeard = new Promise<void>((resolve) => setTimeout(() => (tap("照办"), resolve()), 200))
  const end = performance.now() + 500
  while (performance.now() < end);
  await isHeard
  expect([system.open?.title, answers]).toEqual(["删除", []])
  await new Promise((resolve) => setTimeout(resolve, 400))
  tap("照办")
  expect(answers).toEqual(["删除：照办"])
  vi.useFakeTimers()
})

it("what is asked while the user is elsewhere, or closed by the system then, stands there when she is back", () => {
  leave()
  ask("删除")
  comeBack()
  expect(system.open?.title).toBe("删除")
  const open = close()!
  leave()
  open.onDismiss!()
  comeBack()
  expect([system.open?.title, answers]).toEqual(["删除", []])
  press("照办")
  leave()
  comeBack()
  expect([system.open, answers]).toEqual([null, ["删除：照办"]])

  // Going back answers no question without a button for that.
  showAlert("现在还要办吗？", undefined, [{ text: "不用了" }, { text: "现在办" }])
  close()!.onDismiss!()
  leave()
  comeBack()
  expect(system.open?.title).toBe("现在还要办吗？")
  press("现在办")
})

it("what a user is asked waits for her while she is signed out, also if that happens while she is elsewhere", () => {
  for (const isElsewhere of [false, true]) {
    ask("删除")
    if (isElsewhere) leave()
    const release = withholdAlerts()
    if (isElsewhere) comeBack()
    expect(system.open?.title).toBe("请先登录梧岚。")
    showAlert("会话在别处改了名")
    close()
    leave()
    comeBack()
    expect(system.open).toBeNull()
    release()
    expect([system.open?.title, answers]).toEqual(["删除", []])
    press("照办")
    press("知道了")
    answers.pop()
  }
})
