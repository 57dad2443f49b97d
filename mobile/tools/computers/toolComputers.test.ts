import { BEING_CONNECTED } from "@quarnix/client-runtime/connection/presentation"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { computersForWork, computerToGoOn, type ToolComputer, whyNoComputer } from "./toolComputers"

const computer = (label: string, more: Partial<ToolComputer>): ToolComputer => ({
  environmentId: EnvironmentId.make(label),
  label,
  fullName: label,
  connectionState: more.online ? "connected" : "error",
  online: false,
  supported: false,
  isOld: false,
  ...more
})

const old = computer("旧电脑", { online: true, isOld: true })
const able = computer("办公室电脑", { supported: true })

it.each([
  ["one can do it", [old, { ...able, online: true }], null],
  ["the one that could is away", [old, able], "「办公室电脑」不在线，连上后才能审合同。"],
  [
    "nobody knows what the one that is away can do",
    [computer("笔记本", {})],
    "电脑不在线，连上后才能审合同。"
  ],
  [
    "another phone uses one that could, and the other is away",
    [able, computer("笔记本", { isTakenOver: true })],
    "「笔记本」正在被另一部手机使用，在「我的」里切换到这部手机后才能审合同。"
  ],
  ["it has not said yet what it can do", [old, computer("笔记本", { online: true })], BEING_CONNECTED],
  ["all are too old", [old, { ...old, online: false }], "这台电脑的梧岚版本太旧，请先更新"]
])("says where work can be given when %s", (_, computers, expected) => {
  expect(whyNoComputer(computers, "审合同", { isPhoneOffline: false })).toBe(expected)
})

const home = computer("家里的电脑", { online: true, supported: true })

it.each([
  ["is there", { ...able, online: true }, able.label],
  ["is being connected", { ...able, isComing: true }, undefined],
  ["has not said yet what it can do", { ...able, online: true, supported: false }, undefined],
  ["is away", able, home.label],
  ["is too old", { ...old, environmentId: able.environmentId }, home.label],
  [
    "is being connected, and was too old the last time",
    { ...old, environmentId: able.environmentId, online: false, isComing: true },
    home.label
  ]
])("says who gets a client's papers when the computer of the case %s", (_, own, expected) => {
  expect(computerToGoOn(able, [home, own], home)?.label).toBe(expected)
  // What is new is already given to a computer that is waited for.
  const { environmentId } = able
  expect(computersForWork([home, own], environmentId, environmentId).active?.label).toBe(
    expected ?? able.label
  )
})
