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
  /** Root of a folder for files; the system may empty the temporary one. Phones and tablets only. */
  files?(kind: 'temporary' | 'persistent'): Promise<FileSystemDirectoryHandle>;
  /** Hands a file to the application that shows its kind. Phones and tablets only. */
  openFile?(file: File): Promise<void>;
  /** Puts a file where the user finds it again: an album of the gallery, or the downloads. Android only. */
  share?(file: File, album?: string): Promise<void>;
  /** Asks for the permission when it must. Phones and tablets only. */
  takePicture?(source: 'camera' | 'library'): Promise<TakenPicture>;
  /** Phones and tablets only. */
  readonly push?: DevicePush;
  /** The device's own short signal. Phones and tablets only. */
  beep?(): void;
  /** For the desktop host. */
  postMessage?(message: string): void;
}

export interface TakenPicture {
  readonly permission: 'granted' | 'denied';
  /** Missing when the user gave up. */
  readonly picture?: Blob;
}

/** What the server puts into a notification. */
export type PushData = Readonly<Record<string, unknown>>;

export interface DevicePush {
  /** Android only. */
  createChannel(channel: { readonly id: string; readonly name: string }): Promise<void>;
  /** Gives the token by which the server reaches this device; rejects when the user forbids notifications. */
  register(): Promise<string>;
  /** A notification arrives while the application is open. The result ends the subscription. */
  onReceived(handler: (data: PushData) => void): () => void;
  /** The user has tapped a notification. */
  onTapped(handler: (data: PushData) => void): () => void;
  /** Removes the notifications that the device shows. */
  clear(): Promise<void>;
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

/** A device played by the page, which a test or the console directs: `device.network.connected = false`. */
export interface SimulatedDevice extends Device {
  readonly network: DeviceNetwork & { connected: boolean };
  readonly script: {
    /** What the camera and the library give next; without any, a file is asked for. */
    readonly pictures: TakenPicture[];
    readonly opened: File[];
    readonly shared: { readonly file: File; readonly album?: string }[];
    /** How often it has beeped. */
    beeps: number;
    /** What the desktop host was told. */
    readonly messages: string[];
    receive(data: PushData): void;
    tap(data: PushData): void;
  };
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
