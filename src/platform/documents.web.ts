import type { PickedDocument } from './documents'

export type { PickedDocument }

/** The browser opens its picker only in the moment of the press: nothing may be waited for before. */
export function pickDocument(): Promise<PickedDocument | null> {
  const input = Object.assign(document.createElement('input'), { type: 'file', hidden: true })
  // A browser may forget an input that stands nowhere, and its answer with it.
  document.body.append(input)
  return new Promise((tell) => {
    const answer = () => {
      const file = input.files?.[0]
      input.remove()
      tell(file ? { uri: URL.createObjectURL(file), name: file.name, type: file.type || null, bytes: file.size } : null)
    }
    input.addEventListener('change', answer)
    input.addEventListener('cancel', answer)
    input.click()
  })
}
