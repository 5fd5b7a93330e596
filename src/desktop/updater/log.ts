const MOST = 2000;

const line = (message: unknown): string => `Corvane update: ${String(message).slice(0, MOST)}`;

export const say = (message: unknown): void => console.log(line(message));
export const complain = (message: unknown): void => console.error(line(message));
