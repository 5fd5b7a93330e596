/** The clock that the job's changes are dated by: office days, some minutes from one change to the next. */
export interface Clock {
  /** Lets so many minutes of work go by; past the end of the day, it is the next morning. */
  work(minutes: number): void;
  nextDay(): void;
  today(): string;
}

/** Runs `work` with every "now" read off its own clock, so that the same changes come out whenever they are made. */
export function byTheClock<T>(morning: string, work: (clock: Clock) => T): T {
  const TrueDate = globalThis.Date;
  let now = TrueDate.parse(morning);
  let opening = now;
  const MINUTE = 60_000;
  const DAY = 24 * 60 * MINUTE;

  const clock: Clock = {
    work(minutes) {
      now += Math.round(minutes * MINUTE);
      if (now - opening > 8 * 60 * MINUTE) clock.nextDay();
    },
    nextDay() {
      opening += new TrueDate(opening).getUTCDay() === 5 ? 3 * DAY : DAY;
      now = opening;
    },
    today: () => new TrueDate(now).toISOString().slice(0, 10),
  };

  class OfficeDate extends TrueDate {
    constructor(...given: unknown[]) {
      super(...((given.length ? given : [now]) as [number]));
    }
    static override now() {
      return now;
    }
  }
  globalThis.Date = OfficeDate as DateConstructor;
  try {
    return work(clock);
  } finally {
    globalThis.Date = TrueDate;
  }
}
