import { type CodexArtifactTemplate, resolveCodexArtifactTemplate } from "./artifactTemplates"

// A template as an empty element of an HTML tree, for programs that make one of a reply before they draw it.

/** What the element calls the attributes of the directive. */
const ATTRIBUTES = {
  dataArtifactKind: "artifact_kind",
  dataDisplayName: "display_name",
  dataGalleryKind: "gallery_kind",
  dataSkillDirectory: "skill_directory",
  dataSkillName: "skill_name"
} as const

/** The properties that a program must keep when it sanitizes the tree. */
export const CODEX_ARTIFACT_TEMPLATE_HAST_PROPERTIES = [
  "dataCodexArtifactTemplate",
  ...(Object.keys(ATTRIBUTES) as ReadonlyArray<keyof typeof ATTRIBUTES>)
] as const

type HastProperties = Readonly<Record<string, unknown>>

export const artifactTemplateHastProperties = (template: CodexArtifactTemplate): HastProperties => {
  const { artifactKind, displayName, galleryKind, skillDirectory, skillName } = template
  return {
    dataCodexArtifactTemplate: "true",
    dataArtifactKind: artifactKind,
    dataDisplayName: displayName,
    ...(galleryKind && { dataGalleryKind: galleryKind }),
    dataSkillDirectory: skillDirectory,
    dataSkillName: skillName
  }
}

/** Reads a template from the properties of its element. Null for any other element. */
export const artifactTemplateFromHastProperties = (
  properties: HastProperties = {}
): CodexArtifactTemplate | null => {
  if (properties["dataCodexArtifactTemplate"] !== "true") return null
  const given = Object.entries(ATTRIBUTES).flatMap(([property, attribute]) => {
    const value = properties[property]
    return typeof value === "string" ? [[attribute, value] as const] : []
  })
  return resolveCodexArtifactTemplate(new Map(given))
}
