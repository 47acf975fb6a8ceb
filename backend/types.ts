/** Writes the types of the schema for the app's client: node backend/types.ts <file> */
import { writeFileSync } from 'node:fs'
import { openDb } from './db.ts'
import { type Column, type Link, type Procedure, type Relation, readCatalogue } from './rest/catalogue.ts'
import { applySchema } from './schema/apply.ts'

const NAMES: Record<string, string> = {
  ...{ boolean: 'boolean', json: 'Json', jsonb: 'Json', void: 'undefined', tsvector: 'unknown', record: 'Json' },
  ...{ smallint: 'number', integer: 'number', bigint: 'number', numeric: 'number' },
  ...{ real: 'number', 'double precision': 'number' },
}

function typeName(type: string): string {
  return type.endsWith('[]') ? `${typeName(type.slice(0, -2))}[]` : (NAMES[type] ?? 'string')
}

function record(members: string[]): string {
  return members.length > 0 ? `{ ${members.join('; ')} }` : 'Record<PropertyKey, never>'
}

function columnType(column: Column): string {
  return `${typeName(column.type)}${column.nullable ? ' | null' : ''}`
}

/** Only what the grants allow: writing a column that the server keeps is a mistake that the checks should find. */
function relationType(relation: Relation, links: Link[]): string {
  const { columns, keys, isView } = relation
  const row = columns.filter((c) => c.readable).map((c) => `${c.name}: ${columnType(c)}`)
  const insert = columns
    .filter((c) => c.insertable && !c.generated)
    .map((c) => `${c.name}${c.nullable || c.default !== null || isView ? '?' : ''}: ${columnType(c)}`)
  const update = columns.filter((c) => c.updatable && !c.generated).map((c) => `${c.name}?: ${columnType(c)}`)
  const relationships = links
    .filter((link) => link.own)
    .map((link) => {
      const isOneToOne = keys.some((key) => key.every((column) => link.columns.includes(column)))
      return `{ foreignKeyName: '${link.name}'; columns: ${tuple(link.columns)}; isOneToOne: ${isOneToOne}; referencedRelation: '${link.to}'; referencedColumns: ${tuple(link.toColumns)} }`
    })
  return [
    `      ${relation.name}: {`,
    `        Row: ${record(row)}`,
    `        Insert: ${record(insert)}`,
    `        Update: ${record(update)}`,
    `        Relationships: [${relationships.join(', ')}]`,
    '      }',
  ].join('\n')
}

function procedureType({ args, columns, returns, isSet }: Procedure): string {
  const members = args.map((arg) => `${arg.name}${arg.optional ? '?' : ''}: ${typeName(arg.type)} | null`)
  const one = columns ? record(columns.map((c) => `${c.name}: ${typeName(c.type)}`)) : typeName(returns)
  return `{ Args: ${record(members)}; Returns: ${one}${isSet ? '[]' : ''} }`
}

function tuple(names: string[]): string {
  return `[${names.map((name) => `'${name}'`).join(', ')}]`
}

const [file] = process.argv.slice(2)
if (!file) throw new Error('Name the file to write')
const db = await openDb()
await applySchema(db)
const { relations, links, procedures } = await readCatalogue(db)
const open = [...relations.values()]
  .filter((relation) => relation.columns.some((column) => column.readable || column.insertable))
  .sort((a, b) => (a.name < b.name ? -1 : 1))
const typesOf = (isView: boolean) =>
  open.filter((relation) => relation.isView === isView).map((r) => relationType(r, links.get(r.name) ?? []))
const functions = [...procedures]
  .map(([name, all]) => [name, all.filter((procedure) => procedure.callable).map(procedureType)] as const)
  .filter(([, types]) => types.length > 0)
  .map(([name, types]) => `      ${name}: ${types.join(' | ')}`)

writeFileSync(
  file,
  `// Written from backend/schema. Change it there.

export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[]

export type Database = {
  __InternalSupabase: { PostgrestVersion: '13' }
  public: {
    Tables: {
${typesOf(false).join('\n')}
    }
    Views: {
${typesOf(true).join('\n')}
    }
    Functions: {
${functions.join('\n')}
    }
    Enums: Record<never, never>
    CompositeTypes: Record<never, never>
  }
}
`,
)
await db.close()
