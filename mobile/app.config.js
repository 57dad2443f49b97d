const SCHEMES = { development: "veskora-dev", preview: "veskora-preview" }

/** What differs between builds comes from their environment; everything else stands in app.json. */
module.exports = ({ config }) => {
  const { APP_VARIANT: appVariant, SERVICE_ORIGIN: serviceOrigin } = process.env
  return { ...config, scheme: SCHEMES[appVariant] ?? "veskora", extra: { appVariant, serviceOrigin } }
}
