const path = require("node:path")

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

/**
 * Without an address the app is only as new as its installation. It asks there itself, when nothing is lost by it, and
 * runs only what was signed with the key behind the certificate, a file that is named from the project's folder.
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
      serviceOrigin: secure("SERVICE_ORIGIN"),
      // It learns which sites are linked in what lawyers write. Without one, links have no icons of their own.
      iconService: secure("ICON_SERVICE")
    }
  }
}
