import { layOutTables, type Store } from "../store.ts"

/** Every row names its computer by the environment id. Times are milliseconds since the epoch. */
const STEPS = [
  `
  CREATE TABLE computer_events (
    computer TEXT NOT NULL,
    sequence INTEGER NOT NULL,
    aggregate TEXT NOT NULL,
    event TEXT NOT NULL,
    PRIMARY KEY (computer, sequence)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX computer_events_of_aggregate ON computer_events (computer, aggregate, sequence);

  CREATE TABLE computer_receipts (
    computer TEXT NOT NULL,
    command TEXT NOT NULL,
    sequence INTEGER NOT NULL,
    PRIMARY KEY (computer, command)
  ) STRICT, WITHOUT ROWID;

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

export const layOutComputerTables = (store: Store) => layOutTables(store, "computers", STEPS)
