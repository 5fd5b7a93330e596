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

export const opensTheApp = (args: readonly string[]): boolean => args.some((argument) => SWITCH.test(argument));
