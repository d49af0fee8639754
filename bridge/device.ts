/**
 * The phone, tablet or desktop host around the page. The shell puts it on its window; the frame uses its parent's.
 * In a plain browser there is none.
 */
export interface Device {
  readonly platform: 'ios' | 'android' | 'desktop';
  /** Stays the same for as long as the application is installed. */
  readonly id: string;
  /** As the maker names the hardware: "iPhone15,2". */
  readonly model: string;
  /** The iOS version, or Android's SDK level. */
  readonly systemVersion: number;
  readonly network: DeviceNetwork;
  /** Phones and tablets only. */
  readonly database?: DeviceDatabases;
  /** Root of the photo folder and other files; the system may empty the temporary one. Phones and tablets only. */
  files?(kind: 'temporary' | 'persistent'): Promise<FileSystemDirectoryHandle>;
}

export interface DeviceNetwork {
  readonly connected: boolean;
  /** The result ends the subscription. */
  onChange(handler: (connected: boolean) => void): () => void;
}

export interface DeviceDatabases {
  openDatabase(options: { readonly name: string; readonly location: 'default' }): Promise<DeviceDatabase>;
}

export interface DeviceDatabase {
  /**
   * Runs all statements or none of them, and answers one result for each. Transactions run one after the other, in the
   * order in which they were asked for.
   */
  transaction(statements: readonly SqlStatement[]): Promise<SqlResult[]>;
}

export type SqlValue = string | number | null;
export type SqlStatement = readonly [sql: string, values?: readonly SqlValue[]];
export interface SqlResult {
  readonly rows: readonly Readonly<Record<string, SqlValue>>[];
  readonly rowsAffected: number;
}

declare global {
  interface Window {
    device?: Device;
  }
}

/** The device of this page, or of the page around its frame. */
export function currentDevice(): Device | undefined {
  try {
    return window.device ?? window.parent.device;
  } catch {
    return undefined; // a foreign page around ours
  }
}
