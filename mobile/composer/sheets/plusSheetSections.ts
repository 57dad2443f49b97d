import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"

/** Whose composer it is, and what can be chosen there. */
export type ComposerPlusSheetContext =
  | { readonly kind: "thread" }
  | { readonly kind: "home"; readonly hasMultipleEnvironments: boolean }
  | { readonly kind: "quick"; readonly canSwitchComputer: boolean }

export type PlusSheetOption = "project" | "environment" | "commands"

interface PlusSheetSections {
  /** Camera, photographs, files. A computer says whether it takes any; a quick question always does. */
  readonly showAttachmentGrid: boolean
  readonly options: ReadonlyArray<PlusSheetOption>
}

export const plusSheetSections = (
  context: ComposerPlusSheetContext,
  capabilities: Pick<ExecutionEnvironmentCapabilities, "veskoraAttachmentTransfer"> | null
): PlusSheetSections => {
  const takesFiles = capabilities?.veskoraAttachmentTransfer !== undefined
  switch (context.kind) {
    case "thread":
      return { showAttachmentGrid: takesFiles, options: ["project", "commands"] }
    case "home":
      return {
        showAttachmentGrid: takesFiles,
        options: context.hasMultipleEnvironments
          ? ["project", "environment", "commands"]
          : ["project", "commands"]
      }
    case "quick":
      return { showAttachmentGrid: true, options: context.canSwitchComputer ? ["environment"] : [] }
  }
}
