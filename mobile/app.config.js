const SCHEMES = { development: "veskora-dev", preview: "veskora-preview" }

/** Without an address the app is only as new as its installation. It asks there itself, when nothing is lost by it. */
const updatesFrom = (url) =>
  url
    ? { updates: { url, checkAutomatically: "ON_ERROR_RECOVERY" }, runtimeVersion: { policy: "appVersion" } }
    : {}

/** What differs between builds comes from their environment; everything else stands in app.json. */
module.exports = ({ config }) => {
  const { APP_VARIANT: appVariant, SERVICE_ORIGIN: serviceOrigin, UPDATE_URL: updateUrl } = process.env
  return {
    ...config,
    ...updatesFrom(updateUrl),
    scheme: SCHEMES[appVariant] ?? "veskora",
    extra: { appVariant, serviceOrigin }
  }
}
