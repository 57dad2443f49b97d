import { useAtomValue } from "@effect/atom-react/Hooks"
import { resolveEnvironmentMachineKind } from "@quarnix/contracts/server/serverConfig"
import { Pressable } from "react-native"
import { EnvironmentMachineSymbol } from "../connection/computers/EnvironmentMachineSymbol"
import { useEnvironments } from "../connection/computers/environments"
import { useServerConfigs } from "../connection/environmentServers"
import { tick } from "../platform/screen/tick"
import { SymbolView } from "../theme/icons/SymbolView"
import { useGoBackWhenDone } from "../theme/navigation/useGoBack"
import { useRouteText } from "../theme/navigation/useRouteText"
import { useChoice } from "../theme/overlays/coveredScreens"
import { RowText } from "../theme/text/AppText"
import { ListNote } from "../theme/views/ListNote"
import { RowGroup } from "../theme/views/rows/RowGroup"
import { ROW } from "../theme/views/rows/rowParts"
import { Screen } from "../theme/views/Screen"
import { askElsewhere } from "./flow/moveQuestion"
import { placeOfQuestionAtom } from "./flow/newTaskFlow"

/** The page on which the user chooses the computer that gets the question. */
export default function NewTaskEnvironmentPickerRouteScreen() {
  useChoice()
  const question = useRouteText("NewTaskEnvironment")("question")
  const goBack = useGoBackWhenDone()
  const askedId = useAtomValue(placeOfQuestionAtom(question ?? ""))?.environmentId
  const { environments, isReady } = useEnvironments()
  const configs = useServerConfigs()
  return (
    <Screen title="电脑">
      {isReady && environments.length === 0 && <ListNote text="尚未连接电脑" />}
      <RowGroup>
        {environments.map(({ environmentId, fullName }) => (
          <Pressable
            key={environmentId}
            accessibilityRole="radio"
            accessibilityLabel={fullName}
            aria-checked={environmentId === askedId}
            onPress={() => {
              tick()
              // If the question goes to this computer already, it keeps its case. At another one, it begins without a case.
              if (environmentId !== askedId) askElsewhere(question, { kind: "computer", environmentId })
              goBack()
            }}
            className={`${ROW} active:bg-subtle`}
          >
            <EnvironmentMachineSymbol
              kind={resolveEnvironmentMachineKind(configs.get(environmentId) ?? null)}
              size={20}
              tintColorClassName="accent-icon-muted"
            />
            <RowText className="flex-1 text-base">{fullName}</RowText>
            {environmentId === askedId && (
              <SymbolView name="checkmark" size={18} tintColorClassName="accent-icon" />
            )}
          </Pressable>
        ))}
      </RowGroup>
    </Screen>
  )
}
