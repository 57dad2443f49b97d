/*
 * Defines the tables of users, profile entries, tokens, invites and codes, and hands them to
 * `layOutTables` under the name "account". Tokens and exchange codes are keyed by fingerprint.
 * Rows are inserted elsewhere by position, without column names, so a new or moved column means
 * changing those inserts too.
 */
import { layOutTables, type Store } from "../store.ts"

/** Times are milliseconds since the epoch. */
const STEPS = [
  `
  CREATE TABLE account_users (
    id TEXT PRIMARY KEY,
    phone TEXT NOT NULL UNIQUE,
    password BLOB,
    created_at INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE account_profile_entries (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES account_users,
    category TEXT NOT NULL,
    content TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    updated_at INTEGER
  ) STRICT;

  CREATE TABLE account_tokens (
    fingerprint BLOB PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES account_users,
    device_id TEXT NOT NULL,
    label TEXT NOT NULL,
    platform TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    last_used_at INTEGER,
    expires_at INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE account_invites (
    code TEXT PRIMARY KEY,
    uses_left INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    expires_at INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE account_sms_codes (
    phone TEXT PRIMARY KEY,
    fingerprint BLOB NOT NULL,
    invite TEXT,
    tries_left INTEGER NOT NULL,
    expires_at INTEGER NOT NULL
  ) STRICT;

  CREATE TABLE account_exchange_codes (
    fingerprint BLOB PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES account_users,
    expires_at INTEGER NOT NULL
  ) STRICT;
  `
]

/**
 * Has to run before any query on these tables; the `Accounts` constructor calls it first.
 */
export const layOutAccountTables = (store: Store) => layOutTables(store, "account", STEPS)
