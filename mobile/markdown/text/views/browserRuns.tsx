import { Fragment, type ReactNode } from "react"
import { runClasses } from "../look/runClasses"
import { isSameStyle, type NativeMarkdownRun, type RunStyle } from "../runs/markdownRun"

/** A written-out address may go on in the next line after each of its parts. */
const inParts = (address: string): ReactNode =>
  address.split(/(?<=[^/:]\/|[?&=])/).map((part, index) => (
    <Fragment key={index}>
      {index > 0 && <wbr />}
      {part}
    </Fragment>
  ))

/** Text that looks like what is around it needs no element of its own. */
export const drawRun = (run: NativeMarkdownRun, key: number, around: RunStyle): ReactNode => {
  const words = run.externalHost !== undefined && run.text.includes("/") ? inParts(run.text) : run.text
  if (isSameStyle(run, around)) return words
  return (
    <span key={key} className={runClasses(run)}>
      {words}
    </span>
  )
}
