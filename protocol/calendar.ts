/** How a day is drawn on a month calendar. */
export type DayMark = {
  /** Fills the day with `selectedColor`, or with the role's colour. */
  selected?: boolean;
  selectedColor?: string;
  /** Fills the day as part of a run of days, which is rounded at its first and last day. */
  color?: string;
  startingDay?: boolean;
  endingDay?: boolean;
  textColor?: string;
  /** A dot under the number. */
  marked?: boolean;
  dotColor?: string;
  /** Greys the number. Only `disableTouchEvent` keeps the day from being pressed. */
  disabled?: boolean;
  disableTouchEvent?: boolean;
  /** What the mark means, such as "Present". Screen readers say it after the date. */
  accessibilityLabel?: string;
  /** Strikes the number through, so that two kinds of day differ by more than their colour. */
  crossed?: boolean;
};

/** Keyed by "YYYY-MM-DD". */
export type DayMarks = Record<string, DayMark>;
