-- For a test: tries as a stranger whatever a request could reach, and tells what was open.
create schema trial;

-- What falls due while somebody tries would look as if they had done it.
create or replace procedure run_due(inout failures text[] default '{}') language plpgsql as $$ begin end $$;

/* What a table says about somebody, as one number. */
create function trial.sum(_table regclass, _whose uuid) returns text language plpgsql as $$
declare
  _sum text;
begin
  execute format('select md5(string_agg(t::text, '''' order by t::text)) from %s t where t::text like %L',
    _table, '%' || _whose || '%') into _sum;
  return _sum;
end $$;

/*
 * Gives somebody a row in every table, where they have none, and a file in every bucket. What it says is of no matter, only
 * whose it is: links lead to their own id, and checks are taken away.
 */
create function trial.fill(_whose uuid) returns void language plpgsql as $$
declare
  _table regclass;
  _check name;
  _columns text;
  _values text;
begin
  perform set_config('session_replication_role', 'replica', true);
  for _table in
    select oid from pg_class where relkind = 'r' and relnamespace = 'public'::regnamespace and trial.sum(oid, _whose) is null
  loop
    for _check in select conname from pg_constraint where conrelid = _table and contype = 'c' loop
      execute format('alter table %s drop constraint %I', _table, _check);
    end loop;
    select string_agg(quote_ident(attname), ', '),
      string_agg(format('%L::%s', trial.example(atttypid, _whose), atttypid::regtype), ', ')
    into _columns, _values
    from pg_attribute
    where attrelid = _table and attnum > 0 and not attisdropped and attgenerated = '' and attidentity = ''
      and (attnotnull and not atthasdef or atttypid = 'uuid'::regtype and attname <> 'id');
    execute format('insert into %s (%s) values (%s)', _table, _columns, _values);
  end loop;
  insert into storage.objects (bucket_id, name, owner, version, metadata)
  select id, _whose || '/1.webp', _whose, gen_random_uuid(), '{"mimetype":"image/webp","size":1}' from storage.buckets;
end $$;

/* A value of a type: an id wherever it can hold one. */
create function trial.example(_type regtype, _id uuid) returns text language sql as $$
  select case
    when typcategory = 'A' then '{' || case when typelem in ('uuid'::regtype, 'text'::regtype) then _id::text else '' end || '}'
    when typcategory = 'N' then '1'
    when typcategory = 'B' then 'true'
    when typcategory = 'D' then 'now'
    when typcategory = 'T' then '1 day'
    when oid in ('json'::regtype, 'jsonb'::regtype) then '{}'
    else _id::text
  end from pg_type where oid = _type
$$;

/*
 * Runs statements as a caller and takes everything back. Says for each how many rows it met ("3") or why it failed
 * ("error 42501"), and at the end which tables would now say something else about `_whose` ("changes habits").
 */
create function trial.attempt(_claims jsonb, _whose uuid, _tries text[]) returns text[] language plpgsql as $$
declare
  _try text;
  _rows bigint;
  _outcomes text[] := '{}';
  _after jsonb;
begin
  begin
    foreach _try in array _tries loop
      -- What one may do only so often a day would hide what the later tries reach.
      delete from daily_counts where user_id = (_claims ->> 'sub')::uuid;
      begin
        perform set_config('request.jwt.claims', _claims::text, true), set_config('role', _claims ->> 'role', true);
        execute _try;
        get diagnostics _rows = row_count;
        _outcomes := _outcomes || _rows::text;
      exception when others then
        _outcomes := _outcomes || ('error ' || sqlstate);
      end;
      perform set_config('role', 'none', true);
    end loop;
    select jsonb_object_agg(relid::regclass, trial.sum(relid, _whose)) into _after from pg_stat_xact_all_tables
    where n_tup_ins + n_tup_upd + n_tup_del > 0 and schemaname in ('public', 'private', 'auth', 'storage');
    raise sqlstate 'UNDO0';
  exception when sqlstate 'UNDO0' then null;
  end;
  return _outcomes || array(
    select 'changes ' || key from jsonb_each_text(_after) where value is distinct from trial.sum(key::regclass, _whose));
end $$;

/* Tables and views, and the files of each bucket: reading, changing and deleting a person's rows, and adding to them. */
create function trial.open_tables(_claims jsonb, _whose uuid) returns setof text language plpgsql as $$
declare
  _role text := _claims ->> 'role';
  _r record;
  _row jsonb;
  _where text;
  _columns record;
  _outcomes text[];
begin
  if _role = 'anon' then
    return query select 'files of ' || id || ': read by their address' from storage.buckets where public;
  end if;
  for _r in
    select c.oid, c.oid::regclass as name, bucket, concat(c.oid::regclass, ' of ' || bucket) as label
    from pg_class c left join (select id as bucket from storage.buckets) b on c.oid = 'storage.objects'::regclass
    where relkind in ('r', 'p', 'v', 'm', 'f') and has_schema_privilege(_role, relnamespace, 'usage')
      and relnamespace::regnamespace::text not in ('pg_catalog', 'information_schema')
      and (has_any_column_privilege(_role, c.oid, 'select, insert, update') or has_table_privilege(_role, c.oid, 'delete'))
    order by 4
  loop
    _where := coalesce('bucket_id = ' || quote_literal(_r.bucket), 'true');
    execute format('select to_jsonb(t) from %s t where t::text like %L and %s limit 1',
      _r.name, case when _r.name <> 'storage.buckets'::regclass then '%' || _whose || '%' else '%' end, _where) into _row;

    select
      min(attname) filter (where _row ->> attname = _whose::text and has_column_privilege(_role, attrelid, attnum, 'select')) as whose,
      array_agg(attname) filter (where has_column_privilege(_role, attrelid, attnum, 'update')) as changed,
      string_agg(quote_ident(attname), ', ')
        filter (where attgenerated = '' and has_column_privilege(_role, attrelid, attnum, 'insert')) as added
    into _columns from pg_attribute where attrelid = _r.oid and attnum > 0 and not attisdropped;
    _where := concat(' where ', _where, ' and ' || quote_ident(_columns.whose) || format(' = %L', _whose));

    _outcomes := trial.attempt(_claims, _whose, array[format('select from %s%s', _r.name, _where)]);
    if _outcomes[1] <> '0' and _outcomes[1] <> 'error 42501' then return next _r.label || ': read'; end if;

    _outcomes := trial.attempt(_claims, _whose, array(
      select format('update %1$s set %2$I = (jsonb_populate_record(null::%1$s, %3$L)).%2$I%4$s', _r.name, name, _row, _where) from unnest(_columns.changed) name));
    if not _outcomes <@ '{0,error 42501}' then return next _r.label || ': change'; end if;

    _outcomes := trial.attempt(_claims, _whose, array[format('delete from %s%s', _r.name, _where)]);
    if not _outcomes <@ '{0,error 42501}' then return next _r.label || ': delete'; end if;

    -- The rules are asked before the keys are: a row that is refused only because it is there already was let in.
    _outcomes := trial.attempt(_claims, _whose, array[format('insert into %1$s (%2$s) select %2$s from jsonb_populate_record(null::%1$s, %3$L)',
      _r.name, _columns.added, _row)]);
    if _columns.added is not null and (_outcomes[1] = '1' or _outcomes[1] like 'error 23%') then
      return next _r.label || ': add';
    end if;
  end loop;
end $$;

/* One id of a person's rows in each table, and their own. */
create function trial.ids_of(_whose uuid) returns uuid[] language plpgsql as $$
declare
  _table regclass;
  _id uuid;
  _ids uuid[] := array[_whose];
begin
  for _table in
    select attrelid from pg_attribute join pg_class c on c.oid = attrelid
    where relkind = 'r' and relnamespace = 'public'::regnamespace and attname = 'id' and atttypid = 'uuid'::regtype
  loop
    execute format('select id from %s t where t::text like %L limit 1', _table, '%' || _whose || '%') into _id;
    if _id is not null then _ids := _ids || _id; end if;
  end loop;
  return _ids;
end $$;

/* Procedures, called with each of those ids wherever they take one: whether they answer anything, and what they change. */
create function trial.open_procedures(_claims jsonb, _whose uuid) returns setof text language plpgsql as $$
declare
  _ids uuid[] := trial.ids_of(_whose);
  _p record;
  _outcomes text[];
begin
  for _p in
    select p.oid, proname, prokind, proargtypes::oid[] as types, pronargs - pronargdefaults as needed from pg_proc p
    where pronamespace = 'public'::regnamespace and prorettype <> 'trigger'::regtype
      and has_function_privilege(_claims ->> 'role', p.oid, 'execute')
    order by p.oid::regprocedure::text
  loop
    _outcomes := trial.attempt(_claims, _whose, array(
      select distinct format(
        case _p.prokind when 'p' then 'call public.%I(%s)' else
          -- Neither nothing, no, zero and empty lists tell anything, nor a refusal in words.
          'select from public.%I(%s) answer where answer::text !~ ''^([][(){},f0]*|not_[a-z_]+)$''' end,
        _p.proname,
        (select string_agg(format('%L::%s', trial.example(type, id), type::regtype), ', ' order by n)
          from unnest(_p.types) with ordinality a (type, n) where n <= many))
      from unnest(_ids) id, unnest(array[_p.needed, cardinality(_p.types)]) many));
    if exists (select from unnest(_outcomes) o where o ~ '^[1-9]') then
      return next _p.oid::regprocedure || ': answers';
    end if;
    return query select _p.oid::regprocedure || ': ' || o from unnest(_outcomes) o where o like 'changes %';
  end loop;
end $$;

/* Live channels: rooms that somebody may enter, and tables that would tell them of a person's rows. */
create function trial.open_channels(_who uuid, _whose uuid) returns setof text language plpgsql as $$
declare
  _t record;
  _tells boolean;
begin
  return query
    select distinct prefix || ': enter' from private.guards, unnest(trial.ids_of(_whose)) id
    where private.may_enter(prefix || id, _who);
  for _t in
    select tgrelid::regclass as name, split_part(encode(tgargs, 'escape'), '\000', 1) as readers from pg_trigger
    where tgname = 'tell_live'
  loop
    execute format('select exists (select from %s t where %L = any (%I(t)))', _t.name, _who, _t.readers) into _tells;
    if _tells then return next _t.name || ': live'; end if;
  end loop;
end $$;
