import { expect, test } from "vitest";
import { DeviceBrowser } from ".";

const { reachable, webUrl } = DeviceBrowser;

test.each([
  ["https://deeds.example.com/a", true],
  [" HTTP://Deeds.Example.com./a ", true],
  ["https://bücher.example/", true],
  ["https://93.184.216.34/", false],
  ["https://0x5db8d822/", false],
  ["https://1572395042/", false],
  ["https://[2606:2800:220:1::1]/", false],
  ["https://router/", false],
  ["https://printer.local/", false],
  ["https://a.localhost./", false],
  ["https://wiki.internal/", false],
  ["https://nas.lan/", false],
  ["https://nas.home.arpa/", false],
  ["https://metadata.example.com/", false],
  ["https://a.b/", false],
  ["https://deeds.4u/", false],
  ["https://-deeds.example.com/", false],
  ["https://owner@deeds.example.com/", false],
  ["ftp://deeds.example.com/", false],
  ["file:///etc/passwd", false],
  ["javascript:alert(1)", false],
  ["deeds.example.com", false],
])("%s is a public web page: %s", (address, is) => {
  expect(webUrl(address) !== null).toBe(is);
});

test.each([
  ["data:text/html,a", true],
  ["blob:https://deeds.example.com/1", true],
  ["wss://deeds.example.com/", true],
  ["chrome-extension://mhjfbmdgcfjbbpaeojofohoefgiehjai/index.html", true],
  ["chrome://resources/js/util.js", true],
  ["chrome://settings/", false],
  ["chrome-extension://abcdefghijklmnopabcdefghijklmnop/a", false],
  ["corvane://app/Corvane.html", false],
  ["file:///etc/passwd", false],
  ["ws://127.0.0.1/", false],
  ["https://a:b@deeds.example.com/", false],
  ["devtools://devtools/bundled/a.html", false],
  ["nothing", false],
])("a page can reach %s: %s", (address, can) => {
  expect(reachable(address, false)).toBe(can);
});
