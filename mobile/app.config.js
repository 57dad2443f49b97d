const path = require("node:path")

const SCHEMES = { development: "veskora-dev", preview: "veskora-preview" }

/**
 * Passwords go to one of these addresses, and the app's own code comes from another: nobody in between may read or change that.
 * Only this machine needs no https, because the phone reaches it by cable.
 */
const secure = (name) => {
  const address = process.env[name]
  if (!address || /^(?:https:\/\/|http:\/\/(?:localhost|127\.0\.0\.1)(?:[:/]|$))/.test(address))
    return address
  throw new Error(`${name} must begin with https://, unless it leads to this machine.`)
}

/** Like `secure`, for an address to which the app adds paths. A blank address counts as not given. */
const secureOrigin = (name) => secure(name)?.replace(/\/$/, "") || undefined

/**
 * The settings for updates of the app's own code. Without an address there are none. The app itself decides when to look for
 * updates, and runs only those that are signed for this certificate, a file whose path begins in the project's folder.
 */
const updatesFrom = (url, certificate) => {
  if (!url) return {}
  if (!certificate) throw new Error("UPDATE_URL wants the certificate of its updates in UPDATE_CERTIFICATE.")
  return {
    updates: {
      url,
      checkAutomatically: "ON_ERROR_RECOVERY",
      codeSigningCertificate: path.relative(__dirname, path.resolve(__dirname, "..", certificate)),
      codeSigningMetadata: { keyid: "main", alg: "rsa-v1_5-sha256" }
    },
    runtimeVersion: { policy: "appVersion" }
  }
}

/** What differs between builds comes from their environment; everything else stands in app.json. */
module.exports = ({ config }) => {
  const { APP_VARIANT: appVariant } = process.env
  return {
    ...config,
    ...updatesFrom(secure("UPDATE_URL"), process.env.UPDATE_CERTIFICATE),
    scheme: SCHEMES[appVariant] ?? "veskora",
    extra: {
      appVariant,
      serviceOrigin: secureOrigin("SERVICE_ORIGIN"),
      // This service learns which sites are linked in what lawyers write. Without it, links have no icons of their own.
      iconService: secureOrigin("ICON_SERVICE")
    }
  }
}
