/** Runs in the workspace's head: its server answers while the page's code is still on its way. */
import { askEarly } from "../store/early";
import { CLOSING_MAP, LAST_MAP } from "../workspace/page/place";

askEarly({ lastMap: LAST_MAP, closingMap: CLOSING_MAP });
