import { expect, test } from "vitest";
import { canInstall, type Machine, publisherOk } from "./signers";

/** A computer whose tools answer with these texts, in turn; null is a tool that fails. */
function machine(system: string, executable: string, answers: (string | null)[], env: Machine["env"] = {}) {
  const runs: { tool: string; args: readonly string[]; env?: Machine["env"] }[] = [];
  const made: Machine = {
    system,
    executable,
    env,
    exists: (path) => path === "/opt/c.AppImage",
    async run(tool, args, options) {
      runs.push({ tool, args, env: options.env });
      const answer = answers.shift();
      if (typeof answer !== "string") throw new Error("failed");
      return { stdout: system === "win32" ? answer : "", stderr: answer };
    },
  };
  return { made, runs };
}

const SUBJECT = "CN=Corvane, O=Corvane";

test.each([
  ["signed", JSON.stringify({ status: 0, subject: SUBJECT }), { ok: true, own: SUBJECT }],
  ["signed by somebody unknown", JSON.stringify({ status: 4, subject: SUBJECT }), { ok: false, own: "" }],
  ["unsigned", '{"status":2,"subject":""}', { ok: false, own: "" }],
  ["asked of a PowerShell that says something else", "hello", { ok: false, own: "" }],
  ["asked of a PowerShell that can't run", null, { ok: false, own: "" }],
])("a Windows copy that is %s", async (_, answer, result) => {
  const folder = "C:\\Ann’; calc; ‘\\corvane.exe";
  const { made, runs } = machine("win32", folder, [answer], { SystemRoot: "D:\\Win", PSModulePath: "C:\\evil" });
  expect(await canInstall(false, made)).toEqual(result);
  expect(runs[0]!.tool).toBe("D:\\Win\\System32\\WindowsPowerShell\\v1.0\\powershell.exe");
  // The folder's name is never a part of the command.
  expect(runs[0]!.args.join(" ")).not.toContain("calc");
  expect(runs[0]!.env).toEqual({ SystemRoot: "D:\\Win", CORVANE_SIGNED_FILE: folder });
});

test("a publisher is compared whole", () => {
  expect([SUBJECT, "CN=Corvane", ""].map((subject) => publisherOk(subject, SUBJECT))).toEqual([true, false, false]);
  expect(publisherOk("", "")).toBe(false);
});

const APP = "/Applications/Corvane.app/Contents/MacOS/Corvane";
const TEAM = "Identifier=x\nTeamIdentifier=AB12CD34EF\n";

test.each([
  ["signed by a team", APP, ["", TEAM], true],
  ["signed by nobody", APP, ["", "TeamIdentifier=not set"], false],
  ["changed since", APP, [null, TEAM], false],
  ["run from its disk image", `/Volumes${APP}`, ["", TEAM], false],
  ["moved aside by the system", `/private/AppTranslocation/1/d${APP}`, ["", TEAM], false],
  ["no app", "/usr/local/lib/corvane/bin/x", ["", TEAM], false],
])("a Mac copy that is %s", async (_, executable, answers, ok) => {
  expect(await canInstall(false, machine("darwin", executable, answers).made)).toEqual({ ok });
});

test.each([
  [false, "/opt/c.AppImage", false],
  [true, "/opt/c.AppImage", true],
  [true, "/opt/gone.AppImage", false],
  [true, "c.AppImage", false],
  [true, undefined, false],
])("on Linux, trying it out %s, a copy run from %s may install: %s", async (tries, APPIMAGE, ok) => {
  expect(await canInstall(tries, machine("linux", "/x", [], { APPIMAGE }).made)).toEqual({ ok });
});
