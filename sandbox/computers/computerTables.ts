import { layOutTables, type Store } from "../store.ts"
import { COMPUTER_FEATURES } from "./computerFeatures.ts"

/** What every computer has, whatever it does. Times are milliseconds since the epoch. */
const STEPS = [
  `
  CREATE TABLE computer_documents (
    computer TEXT NOT NULL,
    name TEXT NOT NULL,
    document TEXT NOT NULL,
    PRIMARY KEY (computer, name)
  ) STRICT, WITHOUT ROWID;

  CREATE TABLE computer_pairing_links (
    id TEXT PRIMARY KEY,
    computer TEXT NOT NULL,
    fingerprint BLOB NOT NULL UNIQUE,
    label TEXT,
    scopes TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    expires_at INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE computer_sessions (
    id TEXT PRIMARY KEY,
    computer TEXT NOT NULL,
    fingerprint BLOB NOT NULL UNIQUE,
    scopes TEXT NOT NULL,
    client TEXT NOT NULL,
    issued_at INTEGER NOT NULL,
    expires_at INTEGER NOT NULL,
    last_connected_at INTEGER
  ) STRICT;
  `
]

export const layOutComputerTables = (store: Store): void => {
  layOutTables(store, "computers", STEPS)
  for (const [name, { tables }] of Object.entries(COMPUTER_FEATURES)) {
    if (tables !== undefined) layOutTables(store, `computers: ${name}`, tables)
  }
}
