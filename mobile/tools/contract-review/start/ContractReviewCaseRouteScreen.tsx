import { useNavigation, useRoute } from "@react-navigation/native"
import { useRouteText } from "../../../theme/navigation/useRouteText"
import { Button } from "../../../theme/views/Button"
import { useCaseToStoreIn } from "../../computers/caseToStoreIn"
import { useCaseName } from "../../computers/useCasesOf"
import { keepCaseOfPages, useCaseOfPages } from "../../pages/keptPages"
import { BottomBar } from "../../widgets/BottomBar"
import { ToolCasePicker } from "../../widgets/ToolCasePicker"
import { CONTRACT_DRAFT } from "../service/contractPages"
import { useStartReview } from "./useStartReview"

function CaseOfContract({ environmentId }: { readonly environmentId: string }) {
  const navigation = useNavigation()
  return (
    <ToolCasePicker
      environmentId={environmentId}
      title="选案件"
      subtitle="从哪个案件里选合同"
      leadsOn
      onPick={({ projectId }) => navigation.navigate("ContractReviewCaseFiles", { environmentId, projectId })}
    />
  )
}

function CaseForContract({
  attachmentIds,
  environmentId
}: {
  readonly attachmentIds: ReadonlyArray<string>
  readonly environmentId: string
}) {
  const { isStarting, sheet, start } = useStartReview(environmentId, "合同已在电脑上")
  const ofCase = useCaseOfPages(CONTRACT_DRAFT)
  const caseName = useCaseName(ofCase?.environmentId ?? null, ofCase?.projectId ?? null)
  const chosen = useCaseToStoreIn(environmentId, ofCase)
  return (
    <>
      <ToolCasePicker
        environmentId={environmentId}
        title="存进哪个案件"
        subtitle={
          chosen === null && caseName !== null ? `「${caseName}」不在这台电脑上` : "合同会存进这个案件"
        }
        chosen={chosen}
        onPick={({ projectId }) => keepCaseOfPages(CONTRACT_DRAFT, { environmentId, projectId })}
        renderFoot={(inSight) => (
          <BottomBar>
            <Button
              label="开始"
              className="min-h-12 flex-1"
              disabled={isStarting || inSight === null}
              onPress={() =>
                inSight && void start({ kind: "upload", attachmentIds, projectId: inSight.projectId })
              }
            />
          </BottomBar>
        )}
      />
      {sheet}
    </>
  )
}

/** Chooses the case in which an uploaded contract is stored, or from which one is taken. */
export default function ContractReviewCaseRouteScreen() {
  const given = useRouteText("ContractReviewCase")
  const params = useRoute().params as ReactNavigation.RootParamList["ContractReviewCase"] | undefined
  // A link gives one id as a text, and several as a list.
  const attachmentIds = [params?.attachmentIds ?? []].flat()
  const environmentId = given("environmentId") ?? "none"
  return given("mode") === "upload" ? (
    <CaseForContract attachmentIds={attachmentIds} environmentId={environmentId} />
  ) : (
    <CaseOfContract environmentId={environmentId} />
  )
}
