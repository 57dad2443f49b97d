/** How finished a build calls itself. */
export const resolveMobileStageLabel = (buildVariant: string | undefined): string => {
  if (buildVariant === "development") return "Dev"
  return buildVariant === "preview" ? "Preview" : "Alpha"
}
