import { useAtomSet, useAtomValue } from "@effect/atom-react/Hooks"
import { lazy, Suspense } from "react"
import { threadArrangementOpenAtom } from "./arrangementOpen"

const ThreadArrangementSheet = lazy(() => import("./ThreadArrangementSheet"))

/** Lies over every screen while conversations are put in order. */
export default function ThreadArrangementHost() {
  const isOpen = useAtomValue(threadArrangementOpenAtom)
  const setOpen = useAtomSet(threadArrangementOpenAtom)
  return (
    isOpen && (
      <Suspense>
        <ThreadArrangementSheet onClose={() => setOpen(false)} />
      </Suspense>
    )
  )
}
