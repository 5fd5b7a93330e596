import type { Workspace } from "../types";

type Needs = Pick<Workspace, "edition" | "storage" | "commands" | "map" | "agentCopy" | "console">;

/**
 * The way to the agent's projects and back to this device's. Every copy has these, so that whoever runs them needn't
 * know which copy it is.
 */
export function offerAgentPlaces({ edition, storage, commands, map, agentCopy, console: agent }: Needs): void {
  const { MERRO_SIGNIN, MERRO_DESK, DESK_CONNECT } = edition;
  const isOpenHere = () => !!map.path && !agentCopy.has(map.path);
  commands
    .register({
      id: "merro.signIn",
      label: "Sign In to Use Merro…",
      hint: "Sign in to use Merro here",
      enabled: () => !!agent && (MERRO_SIGNIN || MERRO_DESK),
      run: () => agent?.merroSignIn(),
    })
    .register({
      id: "merro.leave",
      label: "Work on This Device",
      hint: "Open the projects kept on this device. Merro's projects stay with Merro",
      enabled: () => !!agent && MERRO_DESK,
      run: () => agent?.merroPlace(false),
    })
    .register({
      id: "file.sendToMerro",
      label: "Send to Merro…",
      hint: "A copy of a project on this computer, for Merro. The copy here stays as it is",
      enabled: () => !!agent && DESK_CONNECT && (MERRO_DESK ? !storage.readOnly : isOpenHere()),
      run: () => agent?.sendToMerro(MERRO_DESK ? undefined : (map.path ?? undefined)),
    });
}
