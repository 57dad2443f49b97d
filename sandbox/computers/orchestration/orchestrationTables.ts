/** The first step finds its tables in folders that are older than it. */
export const ORCHESTRATION_TABLES = [
  `
  CREATE TABLE IF NOT EXISTS computer_events (
    computer TEXT NOT NULL,
    sequence INTEGER NOT NULL,
    aggregate TEXT NOT NULL,
    event TEXT NOT NULL,
    PRIMARY KEY (computer, sequence)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS computer_events_of_aggregate ON computer_events (computer, aggregate, sequence);

  CREATE TABLE IF NOT EXISTS computer_receipts (
    computer TEXT NOT NULL,
    command TEXT NOT NULL,
    sequence INTEGER NOT NULL,
    PRIMARY KEY (computer, command)
  ) STRICT, WITHOUT ROWID;
  `
]
