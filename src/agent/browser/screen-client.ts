/// <reference path="./novnc.d.ts" />
/** The remote screen's client. A copy without a server beside it has no screen to connect to. */
export const loadScreenClient = () => import("@novnc/novnc");
