/** The first element of the main window's page that matches. The page brings what the workspace looks up. */
export const $ = <E extends Element = HTMLElement>(selector: string): E => document.querySelector<E>(selector)!;
