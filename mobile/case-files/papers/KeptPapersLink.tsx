import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { Button } from "../../theme/views/Button"
import { keptPapersAtom } from "./keptPapersAtom"

/** Leads to the papers on the phone, where no case is left to find them in. Draws nothing if there are none. */
export function KeptPapersLink() {
  const navigation = useNavigation()
  const { length } = AsyncResult.getOrElse(useAtomValue(keptPapersAtom), () => [])
  return length === 0 ? null : (
    <Button
      look="quiet"
      label={`看手机上的 ${length} 份材料`}
      className="self-center"
      onPress={() => navigation.navigate("KeptPapers")}
    />
  )
}
