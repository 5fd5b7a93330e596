/**
 * Runs in the page before its own code: the desktop app around it, with the firm's agent on the server that the page came
 * from. While "fake.down" is kept, that server can't be reached, and the Hub says why.
 */
export function fakeDesktop(): void {
  const hasSession = localStorage.getItem("fake.session") === "yes";
  const merro = { name: "Howe & Sons", agent: "a1" };
  const down = () => localStorage.getItem("fake.down");

  async function merroRequest({
    method,
    path,
    json,
    bytes,
  }: {
    method: string;
    path: string;
    json: string;
    bytes: Blob;
  }) {
    if (down()) return { error: down() };
    const headers = { "X-Corvane-App": "1", ...(json && { "Content-Type": "application/json" }) };
    const answer = await fetch(`/${path}`, { method, headers, body: json ?? bytes });
    const mime = answer.headers.get("Content-Type") ?? "";
    const isText = /json|text/.test(mime) && !/^(files\/dl\/|api\/file\?)/.test(path);
    const body = isText ? { text: await answer.text() } : { bytes: new Uint8Array(await answer.arrayBuffer()) };
    return { status: answer.status, mime, ...body };
  }

  Object.assign(window, {
    CORVANE_BUILD: { offline: true, desktop: true, version: "1.2.3", ...(hasSession && { merro }) },
    CorvaneDesktop: {
      merroRequest,
      async merroConnect() {
        localStorage.setItem("fake.session", "yes");
        localStorage.removeItem("fake.down"); // it was woken
        return { state: "ready", name: merro.name, same: true };
      },
      merroLeave: async () => localStorage.removeItem("fake.session"),
      openNotices: async () => ({ ok: true }),
      merroStatus: async () => ({ state: down() ?? "on" }),
    },
  });
}
