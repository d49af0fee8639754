/** `read`: a downloaded copy of an entity type. `save`: a change set, that is a copy with changes that wait to be sent. */
export type RowKind = 'read' | 'save';

/** One entity type on the device. A type has one row: a change set replaces the downloaded copy. */
export interface DataRow {
  readonly id: string;
  readonly value: string;
  readonly type: RowKind;
  /** "0" for a whole type, the home daycare's id for a part of it, "start" for a change set. */
  readonly load: string;
}

/** The database on the device: small named values, and a row for each entity type. What fails rejects. */
export interface LocalStore {
  readParam(id: string): Promise<string | null>;
  writeParam(id: string, value: string): Promise<void>;
  /** Forgets the others. */
  keepParams(ids: readonly string[]): Promise<void>;
  readRows(type: RowKind): Promise<DataRow[]>;
  /** All of them or none. */
  writeRows(rows: readonly DataRow[]): Promise<void>;
  /** Writes the rows and deletes every other one but those named, all in one step. */
  replaceRows(rows: readonly DataRow[], kept: readonly string[]): Promise<void>;
  /** Every row but the change sets. */
  deleteCopies(): Promise<void>;
}
