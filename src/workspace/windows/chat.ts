import { createElements } from "../console";
import type { ChatElements } from "../console/types";
import type { OptionalWindowRow } from "./row";

export const chat: OptionalWindowRow<ChatElements> = {
  id: "chat",
  title: "Merro",
  menuName: "Merro chat",
  exists: ({ CHAT }) => CHAT,
  home: { edge: "bottom", share: 0.3 },
  create: ({ el }) => createElements(el),
};
