/** Runs in the page's head, so that no frame is ever drawn in the wrong look. */
import { CorvaneLook } from "../frame/look";

CorvaneLook.apply();
