import type { Server } from 'node:http'
import type { Db } from '../db.ts'

export function attachRealtime(_server: Server, _db: Db): void {}
