import type { HelpVideo } from '../../protocol/account/help.ts';

/** The server can't start as it is set up. The message alone tells the operator what to change. */
export class SetupError extends Error {}

/** What the operator of a server decides. */
export type Settings = {
  /** A right password is not enough: a code sent to the person's phone is asked for too. */
  codeAtLogin?: boolean;
  /** Closes the app to everybody and shows this text instead. */
  maintenance?: string;
  /** Older apps are asked to update. */
  minVersion?: string;
  /** The zone of every stored date and time, whatever the machine's is. Asia/Kolkata unless given. */
  timeZone?: string;
  /** Where feedback is mailed to. */
  supportEmail?: string;
  /** The help desk's tutorials. */
  videos?: HelpVideo[];
};
