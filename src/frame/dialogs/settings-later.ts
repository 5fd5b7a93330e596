/** The settings' window: its code comes when it is first opened. */
export const fetchSettings = () => import("./settings");
