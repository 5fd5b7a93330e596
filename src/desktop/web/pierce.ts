import { pageScript } from "./page-scripts";

/** Sends one command of the debugging protocol to a tab's page. */
export type Send = (method: string, params?: Record<string, unknown>) => Promise<unknown>;

interface TreeNode {
  nodeId: number;
  backendNodeId: number;
  nodeType: number;
  shadowRootType?: string;
  children?: TreeNode[];
  contentDocument?: TreeNode;
  shadowRoots?: TreeNode[];
}

const DOCUMENT = 9;

const calling = (mode: string): string => `function () {\n${pageScript("fees")}\nreturn feeBoxes(this, "${mode}");\n}`;

/**
 * A page's scripts can't reach closed shadow roots, and a price may stand in one. So each is read through the debugging
 * protocol, and what it says is written on its host, where the recorder finds it. Only when all were read do the page's
 * other elements of its own count as hiding nothing.
 */
export async function pierce(send: Send): Promise<{ closed: number; ok: boolean }> {
  const { root } = (await send("DOM.getDocument", { depth: -1, pierce: true })) as { root: TreeNode };
  const { documents, closed } = partsOf(root);
  let ok = true;

  for (const { part, host } of closed) {
    try {
      await call(send, part, calling("closed"));
    } catch {
      ok = false;
      const why = { nodeId: host.nodeId, name: "data-corvane-unread", value: "a part the page keeps closed" };
      await send("DOM.setAttributeValue", why).catch(() => {}); // never read before, it counts as unread anyway
    }
  }
  if (ok) for (const page of documents) await call(send, page, calling("mark")).catch(() => {}); // a frame may be gone
  await send("DOM.disable").catch(() => {}); // else every change of the page is sent here
  return { closed: closed.length, ok };
}

/** The documents as they stand, and the closed roots, each after those inside it. */
function partsOf(root: TreeNode) {
  const documents: TreeNode[] = [];
  const closed: { part: TreeNode; host: TreeNode }[] = [];
  // Never by recursion: a hostile page may be nested without end.
  const left: { node: TreeNode; host?: TreeNode; isDone?: boolean }[] = [{ node: root }];
  for (let next = left.pop(); next; next = left.pop()) {
    const { node, host, isDone } = next;
    if (isDone) {
      closed.push({ part: node, host: host! });
      continue;
    }
    if (node.nodeType === DOCUMENT) documents.push(node);
    if (host && node.shadowRootType === "closed") left.push({ node, host, isDone: true });
    const inside = [
      ...(node.children ?? []).map((child) => ({ node: child })),
      ...(node.contentDocument ? [{ node: node.contentDocument }] : []),
      ...(node.shadowRoots ?? []).map((child) => ({ node: child, host: node })),
    ];
    for (const part of inside.reverse()) left.push(part);
  }
  return { documents, closed };
}

async function call(send: Send, { backendNodeId }: TreeNode, functionDeclaration: string): Promise<void> {
  const { object } = (await send("DOM.resolveNode", { backendNodeId })) as { object: { objectId: string } };
  const { objectId } = object;
  try {
    const answer = await send("Runtime.callFunctionOn", { objectId, functionDeclaration, returnByValue: true });
    if ((answer as { exceptionDetails?: unknown }).exceptionDetails)
      throw new Error("A part of the page can't be read");
  } finally {
    await send("Runtime.releaseObject", { objectId }).catch(() => {}); // the page may have moved on
  }
}
