-- People go on using the app while its schema is brought up to date. A change that took one table after the other would
-- meet them crosswise: each would wait for the other, and one be broken off. So all tables and views are taken before the
-- first change, within a moment in which nobody's patience ends, or given back at once and tried again.
do $$
declare
  _end timestamptz := clock_timestamp() + interval '2 minutes';
  _try_end timestamptz;
  _table regclass;
begin
  loop
    begin
      _try_end := clock_timestamp() + interval '500 ms';
      for _table in
        select c.oid from pg_class c join pg_namespace n on n.oid = relnamespace
        where relkind in ('r', 'v') and nspname in ('public', 'private', 'auth', 'storage', 'realtime')
          and has_table_privilege(c.oid, 'truncate')
        -- Each request asks first for its session. Whoever comes from now on waits there, and holds nothing.
        order by c.oid <> coalesce(to_regclass('auth.sessions'), 0), c.oid
      loop
        perform set_config('lock_timeout',
          greatest(1, extract(epoch from _try_end - clock_timestamp()) * 1000)::int::text, true);
        execute format('lock table %s in access exclusive mode', _table);
      end loop;
      exit;
    exception when lock_not_available or deadlock_detected then
      if clock_timestamp() > _end then raise; end if;
    end;
    perform pg_sleep(0.1 + random() * 0.2);
  end loop;
  perform set_config('lock_timeout', '0', true);
end $$;
