import type { VeskoraCaseMaterial } from "@quarnix/contracts/product/caseMethods"
import { useNavigation } from "@react-navigation/native"
import { showAlert } from "../../platform/screen/alerts"
import { beginQuestion } from "../../quick-chat/home/beginQuestion"
import type { Case } from "../data/useCase"
import {
  caseMaterialFileTarget,
  caseMaterialUnavailableHint,
  type MaterialFileTarget
} from "../rules/caseMaterials"

const UNDERSTOOD = [{ text: "知道了" }]

/** Where a case leads. */
export const useCaseActions = ({ conversations, project, ref, stewardThread }: Case) => {
  const navigation = useNavigation()
  const { environmentId, projectId } = ref

  /** A computer shows its files to a conversation: any of the case will do. */
  const inAnyThread = (open: (threadId: string) => void) => {
    const thread = conversations[0] ?? stewardThread
    if (thread === null) showAlert("案卷", "此案件还没有会话，无法打开案卷目录。", UNDERSTOOD)
    else open(thread.id)
  }
  const openFile = ({ fullPath, name, size }: MaterialFileTarget, version?: number) =>
    inAnyThread((threadId) =>
      navigation.navigate("ThreadFile", {
        environmentId,
        threadId,
        origin: "case",
        fullPath,
        name,
        ...(size !== null && { size: String(size) }),
        ...(version !== undefined && { version: String(version) })
      })
    )

  return {
    openFile,
    openFileTree: () =>
      inAnyThread((threadId) =>
        navigation.navigate("ThreadFiles", { environmentId, threadId, origin: "case" })
      ),
    openMaterial: (material: VeskoraCaseMaterial) => {
      const target = caseMaterialFileTarget(material, project?.workspaceRoot ?? null)
      const { name, version, versionCount } = material
      if (target === null) showAlert(name, caseMaterialUnavailableHint(material), UNDERSTOOD)
      else openFile(target, version !== null && versionCount > 1 ? version : undefined)
    },
    /** Begins a conversation about the case. */
    ask: () => beginQuestion(navigation, { kind: "computer", environmentId, projectId })
  }
}

export type CaseActions = ReturnType<typeof useCaseActions>
