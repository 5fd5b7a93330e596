/** As much as is used of it: it comes without types. */
declare module "pouchdb-browser" {
  export default class PouchDB {
    constructor(name: string);
    put(document: { _id: string; _rev?: string }): Promise<{ rev: string }>;
    destroy(): Promise<void>;
  }
}
