import { describe, expect, it } from "vitest"
import {
  artifactTemplateFromHastProperties,
  artifactTemplateHastProperties,
  CODEX_ARTIFACT_TEMPLATE_HAST_PROPERTIES
} from "./artifactTemplateHast"
import {
  appendCodexArtifactTemplateUsePrompt,
  nameCodexArtifactTemplates,
  splitCodexArtifactTemplateMarkdown
} from "./artifactTemplates"
import { withoutHalfDirective } from "./directives"
import { renderCodexFileCitationsAsMarkdown } from "./fileCitations"

const cited = (attributes: string) => `:codex-file-citation{${attributes}}`

describe("a cited file", () => {
  it.each([
    [cited('path="docs/notes.md" line_range_start=12'), "[notes.md](<docs/notes.md#L12>)"],
    [`见${cited("path='50%#1?.md' line_range_start=0")}。`, "见[50%#1?.md](<50%25%231%3F.md>)。"],
    [cited('path="C:\\案 件\\a_b[1].md"'), "[a\\_b\\[1\\].md](<C:\\\\案 件\\\\a_b[1].md>)"],
    [`:codex-file-citation[旧名 [1]]{ path="a}b.md" #id .c }`, "[a}b.md](<a}b.md>)"],
    ["- `a` " + cited("path=a.md") + cited("path=b.md"), "- `a` [a.md](<a.md>)[b.md](<b.md>)"]
  ])("%j is the link %s", (markdown, link) => {
    expect(renderCodexFileCitationsAsMarkdown(markdown)).toBe(link)
  })

  it.each([
    ["in code", `\`${cited("path=a")}\``],
    ["in a block of code", `~~~\n${cited("path=a")}\n~~~`],
    ["within a link", `[见${cited("path=a")}](b.md)`],
    ["with a longer name", ":codex-file-citations{path=a} :codex-file-citation-2{path=a}"],
    ["with a colon too many", `:${cited("path=a")}`],
    ["without a path", `:codex-file-citation ${cited('path=" "')}`],
    ["that never ends", ':codex-file-citation{path="a"']
  ])("stays as it is written %s", (_, markdown) => {
    expect(renderCodexFileCitationsAsMarkdown(markdown)).toBe(markdown)
  })
})

it("never shows half of a directive", () => {
  const text = `见${cited('path="a b.md"')}，时间：10:30\n${template()}`
  const shown = Array.from({ length: text.length }, (_, length) =>
    withoutHalfDirective(text.slice(0, length))
  )
  expect(
    shown.filter((half) => /:[a-z]|::|\{[^}]*$/.test(half.replaceAll(cited('path="a b.md"'), "")))
  ).toEqual([])
  expect(shown.at(-1)).toBe(text.slice(0, text.indexOf("::")))
  expect(withoutHalfDirective(text)).toBe(text)
})

const template = (attributes = "") =>
  `::artifact-template{artifact_kind="document" display_name="代理词" skill_directory="/s" skill_name="artifact-template-brief"${attributes}}`

const BRIEF = {
  artifactKind: "document",
  displayName: "代理词",
  skillDirectory: "/s",
  skillName: "artifact-template-brief"
} as const

describe("a template", () => {
  it("stands between what is written before and after it", () => {
    const text = `可以用：\n${template()}\n${template(" gallery_kind=imagegen")}`
    const first = text.indexOf("::")
    const second = text.lastIndexOf("::")
    expect(splitCodexArtifactTemplateMarkdown(text)).toEqual([
      { kind: "markdown", markdown: "可以用：\n", sourceOffset: 0 },
      { kind: "artifact-template", template: BRIEF, sourceOffset: first },
      { kind: "markdown", markdown: "\n", sourceOffset: second - 1 },
      { kind: "artifact-template", template: { ...BRIEF, galleryKind: "imagegen" }, sourceOffset: second }
    ])
    expect(nameCodexArtifactTemplates(text)).toBe("可以用：\n代理词（文档模板）\n代理词（文档模板）")
  })

  it.each([
    ["within a line", `甲 ${template()}`],
    ["with more behind it", `${template()} 乙`],
    ["in code", `\`\`\`\n${template()}\n\`\`\``],
    ["of an unknown gallery", template(" gallery_kind=other")],
    ["whose skill has no place", template(' skill_directory="//server"')],
    ["of another skill", template(" skill_name=other")]
  ])("is text %s", (_, markdown) => {
    expect(splitCodexArtifactTemplateMarkdown(markdown)).toEqual([
      { kind: "markdown", markdown, sourceOffset: 0 }
    ])
  })

  it("is asked for once in a draft", () => {
    const prompt = "用 $artifact-template-brief 模板写一份文档，内容是"
    const drafts = ["", "你好", "你好\n", `${prompt} `]
    expect(drafts.map((draft) => appendCodexArtifactTemplateUsePrompt(draft, BRIEF))).toEqual([
      prompt,
      `你好 ${prompt}`,
      `你好\n${prompt}`,
      `${prompt} `
    ])
  })

  it("goes through an HTML tree as it is, and nothing else becomes one there", () => {
    const whole = { ...BRIEF, galleryKind: "product-design" } as const
    const properties = artifactTemplateHastProperties(whole)
    expect(Object.keys(properties)).toEqual(CODEX_ARTIFACT_TEMPLATE_HAST_PROPERTIES)
    expect(
      [whole, BRIEF].map(artifactTemplateHastProperties).map(artifactTemplateFromHastProperties)
    ).toEqual([whole, BRIEF])
    const others = [
      undefined,
      {},
      { ...properties, dataCodexArtifactTemplate: true },
      { ...properties, dataSkillName: 1 }
    ]
    for (const other of others) expect(artifactTemplateFromHastProperties(other)).toBeNull()
  })
})
