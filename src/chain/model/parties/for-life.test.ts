import { expect, test } from "vitest";
import { lifeEstate } from "./for-life";

test.each([
  ["Ann Day, for and during her natural life, with remainder over to Cal Fox", "Ann Day", "Cal Fox"],
  ["Ann and Ben Day during their joint lives, and at their death to Cal Fox", "Ann and Ben Day", "Cal Fox"],
  ["his wife Ann (for life), then his sons Ben and Cal", "his wife Ann", "his sons Ben and Cal"],
  ["a life estate to Ann Day, remainder in fee to Cal Fox", "Ann Day", "Cal Fox"],
  ["Ann Day, life tenant, and Cal Fox, remainderman", "Ann Day", "Cal Fox"],
  ["Ann Day, and after her death to Cal Fox", "Ann Day", "Cal Fox"],
  ["his wife Ann so long as she remains his widow, then to Cal Fox", "his wife Ann", "Cal Fox"],
  ["DAY ANN (L/E)\nFOX CAL (REM)", "DAY ANN", "FOX CAL"],
  ["Cal Fox, subject to a life estate in Ann Day", "Ann Day", "Cal Fox"],
  ["Elm Life Insurance Co.", "Elm Life Insurance Co.", ""],
])("%j: %s holds it for life, and then %s", (party, holders, remainder) => {
  expect(lifeEstate(party)).toEqual({ holders, remainder });
});
