/** The stage that a build shows beside the brand: "Dev", "Preview" or "Alpha". */
export const resolveMobileStageLabel = (buildVariant: string | undefined): string => {
  if (buildVariant === "development") return "Dev"
  return buildVariant === "preview" ? "Preview" : "Alpha"
}
