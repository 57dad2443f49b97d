import type { ServerProviderSkill } from "@quarnix/contracts/server/providerStatus"
import { expect, it } from "vitest"
import { collectComposerInlineTokens } from "../editor/inlineTokens"
import { composerCommandItems, resolveComposerCommandSelection } from "./commandItems"
import { detectComposerTrigger, menuSignAfter, serializeComposerFileLink } from "./composerTrigger"
import { resolveProviderSkillSourceKind } from "./providerSkills"
import { insertRankedSearchResult, type RankedResult, scoreQueryMatch } from "./searchScoring"

const skill = (name: string, more: Partial<ServerProviderSkill> = {}): ServerProviderSkill => ({
  name,
  path: `/skills/${name}`,
  enabled: true,
  ...more
})

it.each([
  ["/", "slash-command", "", 0],
  ["好的\n/mo", "slash-command", "mo", 3],
  ["/MODEL", "slash-model", "", 0],
  ["/model gpt", "slash-model", "gpt", 0],
  ["见 $合同", "skill", "合同", 2],
  ["look at @src/ma", "path", "src/ma", 8],
  ["用 $3d", "skill", "3d", 2],
  ["见 @01起诉状", "path", "01起诉状", 2]
])("%s opens a menu", (text, kind, query, rangeStart) => {
  expect(detectComposerTrigger(text, text.length)).toEqual({ kind, query, rangeStart, rangeEnd: text.length })
})

it.each(["/Model gpt", "a@b", "好/不好", "$skill ", "赔 $50", "赔 $1,200.50", "赔 $50万", "10箱 @35元/箱"])(
  "%s opens none",
  (text) => {
    expect(detectComposerTrigger(text, text.length)).toBeNull()
  }
)

it.each([
  ["", "slash-command"],
  ["好的\n", "slash-command"],
  ["请审查合同", "skill"],
  ["请审查合同 ", "skill"]
])('the button opens a menu behind "%s"', (before, kind) => {
  expect(detectComposerTrigger(before + menuSignAfter(before), Infinity)).toMatchObject({ kind, query: "" })
})

const SOURCES = {
  selectedProviderStatus: {
    slashCommands: [{ name: "compact" }, { name: "feedback" }, { name: "review" }]
  },
  hasCompactableConversation: false,
  skills: [
    skill("contract-review", { displayName: "合同审查" }),
    skill("Contract-Review"),
    skill("hidden", { userInvocable: false }),
    skill("off", { enabled: false }),
    skill("research", { shortDescription: "检索类案" })
  ],
  entries: [{ path: "材料/a.pdf", kind: "file" as const }]
}

it.each([
  ["/", ["cmd:model", "pcmd:review", "skill:contract-review", "skill:research"]],
  ["好\n/", ["cmd:model", "skill:contract-review", "skill:research"]],
  ["/skill:", ["skill:contract-review", "skill:research"]],
  ["/类案", ["skill:research"]],
  ["$", ["skill:contract-review", "skill:research"]],
  ["$re", ["skill:research", "skill:contract-review"]],
  ["@a", ["path:材料/a.pdf"]],
  ["/model g", []]
])("lists for %s", (text, ids) => {
  const trigger = detectComposerTrigger(text, text.length)
  expect(composerCommandItems({ ...SOURCES, trigger }).map(({ id }) => id)).toEqual(ids)
})

it.each(["材料/扫描/a.pdf", "材料\\扫描\\a.pdf", "a.pdf"])("a file has a name and a folder: %s", (path) => {
  const trigger = detectComposerTrigger("@a", 2)
  const [item] = composerCommandItems({ ...SOURCES, trigger, entries: [{ path, kind: "file" }] })
  expect([item!.label, item!.description]).toEqual(["a.pdf", path.slice(0, -"/a.pdf".length)])
})

it.each([
  ["docs/合同 (final).md", "[合同 (final).md](docs/%E5%90%88%E5%90%8C%20%28final%29.md)"],
  ["notes/a[1].txt", String.raw`[a\[1\].txt](notes/a%5B1%5D.txt)`]
])("a chosen file is a link that the field draws as one chip: %s", (path, link) => {
  expect(serializeComposerFileLink(path)).toBe(link)
  const draftMessage = "请看 @a 第七条"
  const trigger = detectComposerTrigger(draftMessage, 5)!
  const item = composerCommandItems({ ...SOURCES, trigger, entries: [{ path, kind: "file" }] })[0]!
  const { cursor, text } = resolveComposerCommandSelection({ draftMessage, trigger, item })
  expect(text.slice(cursor)).toBe(" 第七条")
  expect(collectComposerInlineTokens(text).map(({ value }) => value)).toEqual([path])
})

it.each([
  ["review", "review", 0],
  ["review", "rev", 5],
  ["code-review", "review", 19],
  ["xreview", "review", 9],
  ["pdf-export", "pdx", 119],
  ["pdf-export", "pe", 120],
  ["abc", "abd", null]
])("scores %s for %s", (value, query, score) => {
  const bases = { exactBase: 0, prefixBase: 2, boundaryBase: 4, includesBase: 6, fuzzyBase: 100 }
  expect(scoreQueryMatch({ value, query, ...bases, boundaryMarkers: ["-", "_", "/"] })).toBe(score)
})

it("keeps the best results", () => {
  const results: Array<RankedResult<null>> = []
  for (const [score, tieBreaker] of [
    [5, "b"],
    [5, "a"],
    [3, "z"],
    [9, "c"]
  ] as const) {
    insertRankedSearchResult(results, { item: null, score, tieBreaker }, 2)
  }
  expect(results.map(({ tieBreaker }) => tieBreaker)).toEqual(["z", "a"])
})

it("knows where a skill comes from", () => {
  const kind = (path: string, scope?: string) =>
    resolveProviderSkillSourceKind({ path, ...(scope !== undefined && { scope }) })
  expect([
    kind(String.raw`C:\Users\li\.codex\plugins\x`, "system"),
    kind("/x", " Repository "),
    kind("/x", "team"),
    kind("/x", "constructor")
  ]).toEqual(["app", "repo", "other", "other"])
})
