import { withReplacements } from "../../../theme/text/readableText"
import { type DirectiveAttributes, leafDirectives } from "./directives"

/** What each kind of template makes, and how a request for it begins. */
const KINDS = {
  document: ["文档", "写一份文档，内容是"],
  presentation: ["演示文稿", "做一份演示文稿，内容是"],
  spreadsheet: ["表格", "做一份表格，内容是"],
  site: ["网页", "做一个网页，内容是"],
  "google-docs": ["在线文档", "写一份在线文档，内容是"],
  "google-slides": ["在线演示文稿", "做一份在线演示文稿，内容是"],
  "google-sheets": ["在线表格", "做一份在线表格，内容是"],
  image: ["图片", "画一张图，内容是"],
  email: ["邮件", "写一封邮件，内容是"],
  slack: ["消息", "写一条消息，内容是"]
} as const

export type ArtifactTemplateKind = keyof typeof KINDS

export interface CodexArtifactTemplate {
  readonly artifactKind: ArtifactTemplateKind
  readonly displayName: string
  readonly galleryKind?: GalleryKind
  /** The folder of the skill on the agent's computer. */
  readonly skillDirectory: string
  /** The name by which the agent knows the skill. */
  readonly skillName: string
}

const isKind = (kind: string): kind is ArtifactTemplateKind => Object.hasOwn(KINDS, kind)

type GalleryKind = "imagegen" | "product-design"

const isGallery = (kind: string | undefined): kind is GalleryKind =>
  kind === "imagegen" || kind === "product-design"

/** "/…", "C:\…", "\\server\share" or "//server/share". */
const ABSOLUTE_PATH = /^(?:\/(?!\/)|[a-z]:[\\/]|\\\\[^\\]+\\[^\\]+|\/\/[^/]+\/[^/]+)/i

/** Reads the template that a directive offers. Null if the agent could not use it. */
export const resolveCodexArtifactTemplate = (
  attributes: DirectiveAttributes
): CodexArtifactTemplate | null => {
  const artifactKind = attributes.get("artifact_kind") ?? ""
  const displayName = attributes.get("display_name")?.trim() ?? ""
  const galleryKind = attributes.get("gallery_kind")
  const skillDirectory = attributes.get("skill_directory") ?? ""
  const skillName = attributes.get("skill_name") ?? ""
  const isWhole =
    displayName !== "" &&
    skillName.startsWith("artifact-template-") &&
    ABSOLUTE_PATH.test(skillDirectory) &&
    (galleryKind === undefined || isGallery(galleryKind))
  if (!isKind(artifactKind) || !isWhole) return null
  const gallery = isGallery(galleryKind) && { galleryKind }
  return { artifactKind, displayName, ...gallery, skillDirectory, skillName }
}

export const codexArtifactTemplatePresentationLabel = (kind: ArtifactTemplateKind): string =>
  `${KINDS[kind][0]}模板`

/** Adds the beginning of a request to the draft, such as "用 $word 模板写一份文档，内容是", unless it is there already. */
export const appendCodexArtifactTemplateUsePrompt = (
  draft: string,
  { artifactKind, skillName }: CodexArtifactTemplate
): string => {
  const prompt = `用 $${skillName} 模板${KINDS[artifactKind][1]}`
  if (draft.trimEnd().endsWith(prompt)) return draft
  return draft === "" || /\s$/.test(draft) ? draft + prompt : `${draft} ${prompt}`
}

const templatesIn = (markdown: string) =>
  leafDirectives(markdown, "artifact-template").flatMap(({ attributes, ...place }) => {
    const template = resolveCodexArtifactTemplate(attributes)
    return template === null ? [] : [{ ...place, template }]
  })

type CodexMarkdownSegment =
  | { readonly kind: "markdown"; readonly markdown: string; readonly sourceOffset: number }
  | {
      readonly kind: "artifact-template"
      readonly template: CodexArtifactTemplate
      readonly sourceOffset: number
    }

/** Splits a text at the templates that it offers. */
export const splitCodexArtifactTemplateMarkdown = (markdown: string): ReadonlyArray<CodexMarkdownSegment> => {
  const segments: Array<CodexMarkdownSegment> = []
  let at = 0
  const addText = (end: number) => {
    if (end > at) segments.push({ kind: "markdown", markdown: markdown.slice(at, end), sourceOffset: at })
  }
  for (const { end, start, template } of templatesIn(markdown)) {
    addText(start)
    segments.push({ kind: "artifact-template", template, sourceOffset: start })
    at = end
  }
  addText(markdown.length)
  return segments
}

export const nameCodexArtifactTemplates = (markdown: string): string =>
  withReplacements(
    markdown,
    templatesIn(markdown).map(({ end, start, template: { artifactKind, displayName } }) => ({
      start,
      end,
      text: `${displayName}（${codexArtifactTemplatePresentationLabel(artifactKind)}）`
    }))
  )
