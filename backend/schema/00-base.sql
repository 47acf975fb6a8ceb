create schema if not exists auth;

create or replace function run_due() returns void language sql as $$ select $$;
