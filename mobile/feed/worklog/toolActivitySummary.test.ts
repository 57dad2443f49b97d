import { expect, it } from "vitest"
import { deriveToolActivityPresentation } from "./toolActivitySummary"

type Activity = Parameters<typeof deriveToolActivityPresentation>[0]

const within = (depth: number, value: unknown): unknown =>
  depth === 0 ? value : { input: within(depth - 1, value) }

it.each<[of: Activity, summary: string, detail?: string]>([
  [
    { itemType: "command_execution", data: { item: { command: ["git", "status"] } } },
    "Ran command",
    "git status"
  ],
  [{ title: "Terminal", data: { rawInput: { executable: "make" } } }, "Ran command", "make"],
  [
    { data: { kind: "Execute", rawInput: { executable: "make", args: ["-j", "4"] } } },
    "Ran command",
    "make -j 4"
  ],
  [{ title: "Run ` ls -l `", itemType: "command_execution" }, "Ran command", "ls -l"],
  [{ itemType: "command_execution", detail: "ok" }, "Ran command"],
  [
    { title: "read file", data: { filename: "notes", locations: [{ path: "证据/借条.txt" }] } },
    "Read file",
    "证据/借条.txt"
  ],
  [{ itemType: "file_change", data: within(4, { path: "a.md" }) }, "Changed files", "a.md"],
  [{ itemType: "file_change", data: within(5, { path: "a.md" }) }, "Changed files"],
  [{ title: "grep", data: { rawInput: { query: " ", pattern: "违约金" } } }, "Searched files", "违约金"],
  [{ title: "Book a room", detail: "Room 3\n<exited with exit code 0>" }, "Book a room", "Room 3"],
  [{ title: "Book a room", detail: "book  a room started" }, "Book a room"],
  [{ fallbackSummary: "Step", detail: "<exited with exit code 1>" }, "Step"],
  [{ title: " " }, "Tool"]
])("%j is: %s, %s", (activity, summary, detail) => {
  expect(deriveToolActivityPresentation(activity)).toEqual({ summary, ...(detail && { detail }) })
})
