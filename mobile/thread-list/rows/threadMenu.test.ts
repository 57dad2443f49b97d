import { expect, it } from "vitest"
import { threadOf } from "../../docket/thread.testing"
import { resolveSnoozePresets } from "../sections/snooze"
import { buildThreadMenu, resolveThreadListV2SwipeActions, swipeHint } from "./threadMenu"

const now = "2026-03-02T08:00:00.000Z"
const all = { settle: true, snooze: true, pin: true, reorder: true, regenerateTitle: true }
const card = { variant: "card", snoozed: false } as const
const slim = { variant: "slim", snoozed: false } as const
const asleep = { variant: "slim", snoozed: true } as const
const justAsked = { latestUserMessageAt: "2026-03-02T07:59:50.000Z" }

it.each([
  ["an active row", card, {}, all, "收起 暂停 整理会话… 上移 下移* 置顶 重新生成标题"],
  ["one that is about to answer", card, justAsked, all, "收起 整理会话… 上移 下移* 置顶 重新生成标题"],
  ["a settled row", slim, {}, all, "取消收起 整理会话… 置顶 重新生成标题"],
  ["a snoozed row", asleep, {}, all, "唤醒会话 重新生成标题"],
  [
    "a pinned row that gets a title",
    card,
    { pinnedAt: now, titleRegeneration: {} },
    { ...all, reorder: false },
    "收起 暂停 取消置顶 正在重新生成…*"
  ],
  [
    "a row of an old computer",
    card,
    {},
    { ...all, settle: false, snooze: false, pin: false },
    "整理会话… 上移 下移* 重新生成标题"
  ]
])("the menu of %s", (_, row, given, can, expected) => {
  const menu = buildThreadMenu({
    thread: threadOf("a", given),
    row,
    can,
    canMoveUp: true,
    canMoveDown: false,
    presets: resolveSnoozePresets(new Date(now)),
    now
  })
  expect(menu.map(({ attributes, title }) => title + (attributes?.disabled ? "*" : "")).join(" ")).toBe(
    expected
  )
})

it.each([
  [card, all, "打开会话。可执行收起和暂停操作。"],
  [asleep, all, "打开会话。可执行唤醒操作。"],
  [card, { ...all, settle: false }, "打开会话。可执行暂停操作。"],
  [card, { ...all, settle: false, snooze: false }, "打开会话。"]
])("%o says what can be done", (row, can, hint) => {
  expect(swipeHint(resolveThreadListV2SwipeActions(row, threadOf("a"), can, now))).toBe(hint)
})
