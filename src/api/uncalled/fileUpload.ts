import { request } from '../http'

/** Hands a file to any address, as the field "file" of a form. Nothing is said of what became of it. */
export function uploadFileToUrl(file: File, uploadUrl: string): void {
  const data = new FormData()
  data.append('file', file)
  request({ method: 'POST', url: uploadUrl, data }).catch(() => {})
}
