import type { HelpVideo } from '../../protocol/account/help.ts';

/** The server can't start as it is set up. The message alone tells the operator what to change. */
export class SetupError extends Error {}

export type GatewayAccount = { key_id: string; key_secret: string };

/** Takes the card gateway's place for every society. */
export type PracticeGateway = {
  account: GatewayAccount;
  /** Handles the gateway's API, and the requests below /practice-gateway/. */
  fetch: (request: Request) => Promise<Response>;
  /** The HTML on which an order is paid. */
  page: (order_id: string) => string;
  /** Where that page is served. Without it the app opens the real gateway's checkout, or a test's stand-in for it. */
  checkoutPath?: (order_id: string) => string;
};

/** What the operator of a server decides. */
export type Settings = {
  /** A right password is not enough: a code sent to the person's phone is asked for too. */
  codeAtLogin?: boolean;
  /** Shown to whoever starts the app or returns to "My Properties". No other request is refused. */
  maintenance?: string;
  /** Older apps are asked to update. */
  minVersion?: string;
  /** The zone of every stored date and time, whatever the machine's is. Asia/Kolkata unless given. */
  timeZone?: string;
  /** Where feedback is mailed to. */
  supportEmail?: string;
  /** The help desk's tutorials. */
  videos?: HelpVideo[];
  /** The societies' accounts at the card gateway, by joining code. */
  gatewayAccounts?: Record<string, GatewayAccount>;
  /** For the demo and the tests only. */
  practiceGateway?: PracticeGateway;
  /** By how many bytes one person may enlarge the database in a day. Tests set a small share. */
  dailyShare?: number;
  /** How many milliseconds of the server's time one person may take at once. Tests set a small share. */
  timeShare?: number;
  /** How many lines the schedules of all societies that one person leads may bill in a day. Tests set a few. */
  dailyLines?: number;
};
