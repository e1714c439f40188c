export interface StoredDocument {
  _id: string
  _rev?: string
  /** "1": removed, although the server keeps the document. */
  deleted?: string
}
