/*
 * Holds the reasons for what a stranger may reach around accounts, and for the tables left out of
 * a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

/**
 * access.test.ts compares these names exactly with what it finds, so an entry that is no longer
 * reachable fails it too. What is open without signing in needs its own "signed out, " entry.
 */
export default {
  open: {
    'account_is_gone(uuid): answers': 'Whoever knows an id may know whether it still is one.',
    'signed out, account_is_gone(uuid): answers': 'Whoever knows an id may know whether it still is one.',
    'users: read': 'Everybody signed in sees names and pictures, and only their owner the rest.',
    'register_push_token(text,text,boolean): changes push_tokens':
      'A phone belongs to whoever signed in there last, and only the phone knows its token.',
    'forget_push_token(text,uuid): changes push_tokens': 'Only the phone knows its token.',
    'signed out, forget_push_token(text,uuid): changes push_tokens': 'Only the phone knows its token.',
    'signed out, files of avatars: read by their address': 'Profile pictures are for everybody.',
  },
  notCopied: {
    accounts: 'The profile stands at the head of the copy',
    blocks: 'Names other people only',
    notifications: 'What others did',
    push_tokens: 'Belongs to a phone',
  },
} satisfies Exceptions
