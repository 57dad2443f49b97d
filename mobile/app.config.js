const SCHEMES = { development: "veskora-dev", preview: "veskora-preview" }

/**
 * Passwords go to one of these addresses, and the app's own code comes from another: whoever sits between must not read
 * or change that. Only this machine, to which a cable leads, needs no certificate.
 */
const secure = (name) => {
  const address = process.env[name]
  if (!address || /^(?:https:\/\/|http:\/\/(?:localhost|127\.0\.0\.1)(?:[:/]|$))/.test(address))
    return address
  throw new Error(`${name} must begin with https://, unless it leads to this machine.`)
}

/** Without an address the app is only as new as its installation. It asks there itself, when nothing is lost by it. */
const updatesFrom = (url) =>
  url
    ? { updates: { url, checkAutomatically: "ON_ERROR_RECOVERY" }, runtimeVersion: { policy: "appVersion" } }
    : {}

/** What differs between builds comes from their environment; everything else stands in app.json. */
module.exports = ({ config }) => {
  const { APP_VARIANT: appVariant } = process.env
  return {
    ...config,
    ...updatesFrom(secure("UPDATE_URL")),
    scheme: SCHEMES[appVariant] ?? "veskora",
    extra: { appVariant, serviceOrigin: secure("SERVICE_ORIGIN") }
  }
}
