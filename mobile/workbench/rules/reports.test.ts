import { expect, it } from "vitest"
import { linesAbroad, reportLines, type WorkbenchReport } from "./reports"

const now = Date.parse("2026-05-13T12:00:00")

const report = (
  label: string,
  state: WorkbenchReport["state"],
  fetchedAt: string | null
): WorkbenchReport => ({ environmentId: label, label, state, fetchedAt })

const morning = "2026-05-13T09:05:00"
const lately = "2026-05-10T18:30:00"

it.each([
  [
    "each computer that refused or is away, with the age of what it said",
    [report("办公室", "refused", lately), report("家里", "away", morning), report("分所", "here", morning)],
    false,
    ["办公室 没有给出日程，看的是 5月10日 18:30 同步的那份", "家里 离线，看的是 09:05 同步的那份"]
  ],
  [
    "one that has never answered",
    [report("办公室", "refused", null), report("家里", "away", null)],
    false,
    ["办公室 没有给出日程，还没有同步过", "家里 离线，还没有同步过"]
  ],
  [
    "the phone and not the computers where it has no network, and which of them told long before",
    [report("办公室", "away", morning), report("家里", "away", lately), report("分所", "away", null)],
    true,
    ["当前处于离线状态，看的是 09:05 同步的那份，家里 的更早", "分所 还没有同步过"]
  ],
  [
    "nothing of a computer that will be there in a moment, beside one that is",
    [report("办公室", "here", morning), report("家里", "coming", lately)],
    false,
    []
  ],
  [
    "where ticks and cards wait, though the computer is there again",
    [
      { ...report("办公室", "here", morning), waitingTicks: 2, waitingCards: 1 },
      report("分所", "here", morning)
    ],
    false,
    ["2 处勾选等 办公室 确认", "律师助理的 1 项决定等 办公室 执行，日程可能会变"]
  ]
])("names %s", (_, reports, isPhoneOffline, lines) => {
  expect(reportLines(reports, isPhoneOffline, now)).toEqual(lines)
})

it.each([
  ["in Shanghai", { getDate: () => 9, getHours: () => 10 }, []],
  [
    "in New York",
    { getDate: () => 8, getHours: () => 21 },
    ["日程和倒计时没有换算时差，北京现在 3月9日 10:05"]
  ]
])("a phone %s says what time it is in China if that differs", (_, clock, lines) => {
  expect(linesAbroad(Object.assign(new Date("2027-03-09T10:05+08:00"), clock))).toEqual(lines)
})
