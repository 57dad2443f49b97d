import { useState } from "react"
import { buildSetting } from "../../../platform/device/buildSettings"
import { faviconUrlForOrigin } from "../../sites/favicons"

/** Hosts whose icon did not come. None is asked for again as long as the app runs. */
const failed = new Set<string>()

/** The sign for a web link. It is neither read out nor copied, and stays on one line with the link's beginning. */
const GLYPH = String.raw`before:text-[0.7em] before:content-['◉\a0'_/_'']`

interface WebMarkProps {
  readonly host: string
  /** Whether the site's own icon may be asked for. */
  readonly hasSiteIcon: boolean
}

/** Stands before a link that leaves the app. */
export function WebMark({ hasSiteIcon, host }: WebMarkProps) {
  const [hasFailed, setHasFailed] = useState(false)
  const mayAsk = hasSiteIcon && !hasFailed && !failed.has(host)
  const icon = mayAsk ? faviconUrlForOrigin(`https://${host}`, buildSetting("iconService")) : null
  return icon === null ? (
    <span className={GLYPH} />
  ) : (
    <img
      src={icon}
      alt=""
      width={14}
      height={14}
      referrerPolicy="no-referrer"
      className="mx-1 inline rounded-[3px] align-[-2px]"
      onError={() => {
        failed.add(host)
        setHasFailed(true)
      }}
    />
  )
}
