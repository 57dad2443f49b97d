import { useNavigation, useRoute } from "@react-navigation/native"
import { useState } from "react"
import { caseToStoreIn } from "../../computers/caseToStoreIn"
import { CasePicker, useCasesOf } from "../../widgets/CasePicker"
import { useStartReview } from "./useStartReview"

type Given = ReactNavigation.RootParamList["ContractReviewCase"]

function CaseOfContract({ environmentId }: Pick<Given, "environmentId">) {
  const navigation = useNavigation()
  return (
    <CasePicker
      environmentId={environmentId}
      title="选案件"
      subtitle="从哪个案件里选合同"
      onPress={({ projectId, title: projectTitle }) =>
        navigation.navigate("ContractReviewCaseFiles", { environmentId, projectId, projectTitle })
      }
    />
  )
}

function CaseForContract({ attachmentIds, environmentId }: Pick<Given, "attachmentIds" | "environmentId">) {
  const { isStarting, sheet, start } = useStartReview(environmentId, "合同已在电脑上")
  const [chosenId, setChosenId] = useState<string | null>(null)
  return (
    <>
      <CasePicker
        environmentId={environmentId}
        title="存进哪个案件"
        subtitle="合同会存进这个案件"
        chosen={caseToStoreIn(useCasesOf(environmentId), chosenId)}
        onPress={({ projectId }) => setChosenId(projectId)}
        action={{
          label: "开始",
          disabled: isStarting,
          onPress: ({ projectId }) => void start({ kind: "upload", attachmentIds, projectId })
        }}
      />
      {sheet}
    </>
  )
}

/** The case that keeps the contract, or that has it already. */
export default function ContractReviewCaseRouteScreen() {
  const { mode, ...given } = useRoute().params as Given
  return mode === "upload" ? <CaseForContract {...given} /> : <CaseOfContract {...given} />
}
