import { store } from './store'

/**
 * The browser's twin of the app's folder: files stand in the key-value store as data addresses, under their own address.
 */
export const documentsFolder: string | null = 'wendlow-files:///'

const isOurs = (uri: string) => uri.startsWith('wendlow-files:')

async function dataAddress(uri: string): Promise<string> {
  if (isOurs(uri)) {
    const data = await store.get(uri)
    if (data === null) throw new Error('No such file')
    return data
  }
  if (uri.startsWith('data:')) return uri
  const answer = await fetch(uri)
  if (!answer.ok) throw new Error('No such file')
  const blob = await answer.blob()
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}

export async function readBytes(uri: string): Promise<Uint8Array<ArrayBuffer>> {
  if (!isOurs(uri) && !uri.startsWith('data:')) {
    const answer = await fetch(uri)
    if (!answer.ok) throw new Error('No such file')
    return new Uint8Array(await answer.arrayBuffer())
  }
  const address = await dataAddress(uri)
  const text = atob(address.slice(address.indexOf(',') + 1))
  const bytes = new Uint8Array(text.length)
  for (let at = 0; at < text.length; at += 1) bytes[at] = text.charCodeAt(at)
  return bytes
}

export async function fileExists(uri: string): Promise<boolean> {
  if (isOurs(uri)) return (await store.keys(uri)).length > 0
  return dataAddress(uri).then(
    () => true,
    () => false,
  )
}

/** Folders come with their files. */
export const makeFolder = async (_uri: string): Promise<void> => {}

export const copyFile = async (from: string, to: string): Promise<void> => store.set(to, await dataAddress(from))

export async function deleteFile(uri: string): Promise<void> {
  if (!isOurs(uri)) return
  const within = uri.endsWith('/') ? await store.keys(uri) : []
  await store.remove(uri, ...within)
}

export const pictureAddress = dataAddress

export const savedPlace: string = "your browser's downloads"

export async function saveFile(
  name: string,
  type: string,
  pieces: Uint8Array<ArrayBuffer>[],
): Promise<'saved' | 'cancelled'> {
  const address = URL.createObjectURL(new Blob(pieces, { type }))
  Object.assign(document.createElement('a'), { href: address, download: name }).click()
  // The browser reads the address a moment after the click.
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
  return 'saved'
}
