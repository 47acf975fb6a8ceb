import { useEffect } from 'react'
import { early, useEarly } from '@/core/early'
import { completeAuthFromUrl, isCallback } from '@/features/accounts/sign-in/browser-sign-in'
import { initialUrl, onUrl } from '@/platform/links'

const firstLink = early(
  initialUrl().then((url) => (isCallback(url) ? completeAuthFromUrl(url) : undefined)),
  4000,
)

/** Completes a browser sign-in that comes back by link. False while the link that opened the app is being dealt with. */
export function useSignInLinks(): boolean {
  useEffect(() => onUrl(completeAuthFromUrl), [])
  return useEarly(firstLink)
}
