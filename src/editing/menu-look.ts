import type { ChainDoc } from "../chain/types";
import type { EditorCore, MenuLook } from "./types";

/** Whether the menu showed another project's chain than the one that is open now. */
export const otherProject = ({ path }: Pick<EditorCore, "path">, look: MenuLook | null | undefined): boolean =>
  !!look?.path && look.path !== path;

/** The chain that the menu showed; null where it showed none, or another project's. */
export const lookFrom = (editor: Pick<EditorCore, "path">, look: MenuLook | null | undefined): ChainDoc | null =>
  otherProject(editor, look) ? null : (look?.doc ?? null);
