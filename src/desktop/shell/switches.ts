/**
 * What a program beside this one could start a packaged copy with to look into it: debugging tools, its traffic led
 * elsewhere, its pages let out of their isolation.
 */
const REFUSED = [
  "inspect.*",
  "remote-(?:debugging|allow).*",
  "auto-open-devtools-for-tabs",
  "js-flags",
  "proxy-.*",
  "no-proxy-server",
  "host(?:-resolver)?-rules",
  "ignore-certificate-errors.*",
  "allow-insecure-localhost",
  "ssl-key-log-file",
  "log-net-log",
  "no-sandbox",
  "single-process",
  "disable-(?:.*sandbox|web-security|site-isolation.*|features|kill-after-bad-ipc)",
  "disable-extensions-except",
  "load-extension",
  "allow-(?:file-access|running-insecure|universal-access).*",
  "unsafely-treat-insecure-origin-as-secure",
  "utility-cmd-prefix",
  "renderer-cmd-prefix",
].join("|");
const SWITCH = new RegExp(`^(?:--?|/)(?:${REFUSED})(?:=|$)`, "i");

/** The first such switch, without its value. Only on Windows may one begin with "/": elsewhere that is a path. */
export function refusedSwitch(args: readonly string[], platform: NodeJS.Platform): string | undefined {
  const given = args.find((argument) => SWITCH.test(argument) && (platform === "win32" || !argument.startsWith("/")));
  return given?.split("=")[0];
}
