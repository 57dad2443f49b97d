import { ProjectId } from "@quarnix/contracts/identifiers"

/** Every computer has this project for conversations that belong to no case. It is not listed as a case. */
export const WORKBENCH_PROJECT_ID = ProjectId.make("veskora-workbench")

/** The name of this project in the app. Computers have other names for it. */
export const WORKBENCH_TITLE = "对话"
