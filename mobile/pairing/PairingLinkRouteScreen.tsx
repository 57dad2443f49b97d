import { useRoute } from "@react-navigation/native"
import { useEffect, useState } from "react"
import { showAlert } from "../platform/screen/alerts"
import { NewConnection } from "./ConnectionsNewRouteScreen"
import { readScannedCode, REFUSED_CODE } from "./scannedCode"

function ConnectionOf({ fields }: { readonly fields: string }) {
  // Read once: it may well expire while the computer is being paired.
  const [code] = useState(() => (fields === "" ? null : readScannedCode(`veskora://pair?${fields}`)))
  const refusal = code?.kind === "refused" ? code.message : null
  useEffect(() => {
    if (refusal !== null) showAlert(REFUSED_CODE, refusal, [{ text: "知道了" }])
  }, [refusal])
  return <NewConnection code={code?.kind === "refused" ? null : code} />
}

/** Goes on with a QR code that the phone's own camera has read. Another one begins anew. */
export default function PairingLinkRouteScreen() {
  const fields = new URLSearchParams((useRoute().params ?? {}) as Record<string, string>).toString()
  return <ConnectionOf key={fields} fields={fields} />
}
