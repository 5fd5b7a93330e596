import { isRecord } from "../../../base";
import type { CalibratePanelDeps, CalibratePanels, Calibration } from "../types";
import { createCard } from "./card";

export const CalibratePanel: CalibratePanels = { attach };

function attach(deps: CalibratePanelDeps): Calibration {
  const card = createCard(deps);
  const { st } = card;
  return {
    check: card.check,
    onLayerReady: card.onLayerReady,
    open: card.open,
    run: card.run,
    paint: card.onPaint,
    projectEnded: card.projectEnded,
    get state() {
      const { L, open, shown, size, manual, rotation, picking, work, bar, arrow, points, pin } = st;
      const ambiguous = isRecord(L?.calibration) && L.calibration.ambiguous === true;
      const tools = structuredClone({ shown, work, bar, arrow, points, handles: { pin } });
      return { layer: L?.id ?? null, open, ambiguous, size, manual, rotation, picking, ...tools };
    },
  };
}
