/** Every control that adds a computer opens the new connection screen in its scanner. */
export const CONNECTIONS_NEW_SCAN_PARAMS = { mode: "scan_qr" } as const

/** The new connection screen inside the settings. */
export const SETTINGS_ENVIRONMENT_NEW_ROUTE = "SettingsEnvironmentNew"
